/*
 * Gives the engine its table of entry points and passes each on to the plug-in's hooks or to the
 * binding. `jspp_capabilities` must run first, since it sets the hooks and the engine callbacks
 * that the rest uses. For each document, `js_init` starts the poll that runs queued calls, and
 * `js_unload` takes down what the document left behind.
 */
#include "hooks.h"

#include "callbackmanager.h"
#include "objectmanager.h"

using namespace jspp::__detail;

namespace {

// A queued call therefore waits up to about a tenth of a second, or longer if the engine is busy.
constexpr unsigned callPollMs = 100;

/// Its lists end with a null.
JSPP_functions *g_plugin_functions = nullptr;
// Raised in `js_init` and lowered in `js_unload`; reaching 0 triggers `all_unloaded`.
int g_open_documents = 0;

int js_global_getter(jsplugin_obj *root, const char *name, jsplugin_value *value)
{
    return jspp::guarded(root, value, JSP_GET_EXCEPTION, [&] {
        jspp::result_context result(root, value);
        // When there is no hook, or it returns nothing for the name, the code stays
        // JSP_GET_NO_VALUE.
        if (g_plugin_functions->global_getter)
            g_plugin_functions->global_getter(name, result);
        return result.getter_code();
    });
}

int js_document_interval(const jsplugin_obj *root)
{
    // The queue is keyed by the non-const pointer, hence the cast.
    g_callback_manager.dispatch_calls(const_cast<jsplugin_obj *>(root));
    return JSP_POLL_AGAIN;
}

void js_unload(jsplugin_obj *root)
{
    // Invalidating comes before dropping. Another thread that still found its function valid has
    // added its call by the time `drop_calls` gets the mutex, and later ones find it invalid. The
    // other way round, a call could slip in between and stay queued for a document that is gone.
    jspp::object::invalidate_all(root);
    g_callback_manager.drop_calls(root);
    g_objects.remove_parent(root);
    if (--g_open_documents == 0 && g_plugin_functions->all_unloaded)
        g_plugin_functions->all_unloaded();
}

void js_init(jsplugin_obj *root)
{
    ++g_open_documents;
    if (g_plugin_functions->init_global_context)
        g_plugin_functions->init_global_context(root);
    jspp_add_poll_function(root, callPollMs, js_document_interval);
    g_opera_callbacks->addUnloadListener(root, js_unload);
}

void js_destroy(jsplugin_obj *) {}

int js_handle_object(jsplugin_obj *root, jsplugin_obj *element, int count, jsplugin_attr *attributes,
                     jsplugin_getter *getter, jsplugin_setter *setter, jsplugin_destructor *destructor,
                     jsplugin_notify *gc, jsplugin_notify *, jsplugin_notify *)
{
    // Only gives `guarded` a place for its text. The page isn't told; a factory that throws just
    // means that no object is made.
    jsplugin_value complaint;
    return jspp::guarded(root, &complaint, JSP_CREATE_NONE, [&] {
        std::string type;
        // If the attribute occurs more than once, the last one counts.
        for (int i = 0; i < count; ++i) {
            if (attributes[i].name == std::string("type"))
                type = attributes[i].value;
        }
        const auto make = g_plugin_functions->object_factory;
        const auto native = make && !type.empty() ? make(type) : nullptr;
        if (!native)
            return JSP_CREATE_NONE;
        // From here on the element's record shares ownership, so the native object outlives this
        // function.
        native->create_object(root, element, getter, setter, destructor, gc);
        return JSP_CREATE_DONE;
    });
}

int js_allow_access(const char *protocol, const char *host, int port)
{
    return g_plugin_functions->access_check && g_plugin_functions->access_check(protocol, host, port);
}

int js_global_gc_trace(jsplugin_obj *root)
{
    // The engine can't see which page objects native code holds. Unmarked, they could be collected
    // while listeners or attributes still refer to them.
    jspp::object::mark_all(root);
    return 0;
}

} // namespace

jsplugin_capability_table *jspp_capabilities(const JSPP_functions &functions,
                                             jsplugin_engine_callbacks *engine)
{
    if (!g_plugin_functions) {
        // A copy that is never freed, because the engine's table points into its lists.
        g_plugin_functions = new JSPP_functions(functions);
        g_plugin_functions->global_names.push_back(nullptr);
        g_plugin_functions->object_types.push_back(nullptr);
    }
    // The list pointers are taken only after the nulls are appended, since appending may move a
    // vector's storage.
    static jsplugin_capability_table g_capabilities = {g_plugin_functions->global_names.data(),
                                                       g_plugin_functions->object_types.data(),
                                                       js_global_getter,
                                                       nullptr,
                                                       js_init,
                                                       js_destroy,
                                                       js_handle_object,
                                                       js_allow_access,
                                                       js_global_gc_trace};
    g_opera_callbacks = engine;
    return &g_capabilities;
}

void jspp_add_poll_function(jsplugin_obj *object, unsigned milliseconds, jsplugin_poll poll)
{
    g_opera_callbacks->addPollFunction(object, milliseconds, poll);
}

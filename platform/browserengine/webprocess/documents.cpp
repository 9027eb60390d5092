/*
 * Runs the library's scripts in the documents of a web process and carries calls between them and
 * the host. open() gives a document a number, announces it and runs the scripts, which get native
 * functions for asking the host and for leaving. Their questions go through ask(), which returns
 * the host's reply as an array; the host's own messages come to deliver(), which calls the
 * `receive` function of the scripts' host object. Values cross as Fields, and close() ends a
 * document on both sides.
 */
#include "webprocess/documents.h"

#include "base/files.h"

namespace velmo::web {

namespace {

/// Each is one function. The first makes the object that the others are given.
constexpr const char *scriptNames[] = {
    "host.js",    "page.js",    "remote.js", "back.js",     "highlight.js", "wayback.js", "touch.js",
    "plugins.js", "picture.js", "clock.js",  "decoders.js", "playback.js",  "media.js"};

/// A sandboxed frame keeps its address but has no origin. A page can overwrite `origin`, but never
/// `location`.
constexpr char originExpression[] = "origin !== location.origin ? 'null' : "
                                    "location.protocol === 'file:' ? origin + location.pathname : origin";

// Null, objects and arrays have no case here and give a default Field, so their contents don't
// reach the host.
Field toField(JSCValue *value)
{
    // A gboolean is an int; without the cast it wouldn't select the variant's bool.
    if (jsc_value_is_boolean(value))
        return bool(jsc_value_to_boolean(value));
    if (jsc_value_is_number(value))
        return jsc_value_to_double(value);
    if (jsc_value_is_string(value))
        return takeText(jsc_value_to_string(value));
    return {};
}

JSCValue *toValue(JSCContext *context, const Field &field)
{
    if (const auto *flag = std::get_if<bool>(&field))
        return jsc_value_new_boolean(context, *flag);
    if (const auto *number = std::get_if<double>(&field))
        return jsc_value_new_number(context, *number);
    // The text may hold bytes that aren't UTF-8, which are replaced before JavaScriptCore gets it.
    if (const auto *text = std::get_if<std::string>(&field))
        return jsc_value_new_string(context, takeText(g_utf8_make_valid(text->c_str(), -1)).c_str());
    return jsc_value_new_undefined(context);
}

Owned<GPtrArray, g_ptr_array_unref> toValues(JSCContext *context, const Fields &fields)
{
    // The array owns its values and releases them when it is freed.
    Owned<GPtrArray, g_ptr_array_unref> values(g_ptr_array_new_with_free_func(g_object_unref));
    for (const Field &field : fields)
        g_ptr_array_add(values.get(), toValue(context, field));
    return values;
}

Owned<JSCValue> call(JSCValue *function, std::vector<JSCValue *> arguments)
{
    return Owned<JSCValue>(jsc_value_function_callv(function, arguments.size(), arguments.data()));
}

} // namespace

Documents::Documents(const std::string &socketName, uint32_t window, std::string userAgent)
    : m_host(socketName, window, [this](const Message &message) { deliver(message); }),
      m_userAgent(std::move(userAgent))
{
    // Read once and kept in order, since every document runs them all and the later ones need the
    // first one's object.
    for (const char *name : scriptNames)
        m_scripts.emplace_back(name, readFile(libraryFolder() + "/" + name));
}

void Documents::open(WebKitFrame *frame, WebKitScriptWorld *world)
{
    for (const auto &[id, document] : m_documents) {
        if (document.frame == webkit_frame_get_id(frame)) {
            // The frame has moved on to a new document. close() erases the entry that the loop
            // stands on, so the loop must end here.
            close(id);
            break;
        }
    }

    // Each document gets a new number, so a late message to the frame's previous one isn't
    // delivered to this one.
    const uint32_t id = ++m_lastDocument;
    m_documents[id].frame = webkit_frame_get_id(frame);
    const Owned<JSCContext> context(webkit_frame_get_js_context_for_script_world(frame, world));
    const Owned<JSCValue> origin(jsc_context_evaluate(context.get(), originExpression, -1));
    // Sent before the scripts run, since they may ask the host under this number at once.
    m_host.tell(Message::Open, id, {toField(origin.get()), bool(webkit_frame_is_main_frame(frame))});

    const Owned<JSCValue> asking =
        makeFunction(context.get(), [this, id](GPtrArray *arguments) { return ask(id, arguments); });
    // The page's own handlers of the unloading come later, and may still want the host.
    const Owned<JSCValue> leaving = makeFunction(context.get(), [this, id](GPtrArray *) {
        // Looked up first, because `m_documents[id]` would make a new entry for a document that is
        // already closed.
        if (m_documents.count(id))
            m_documents[id].closing.after({}, [this, id] { close(id); });
        return jsc_value_new_undefined(jsc_context_get_current());
    });

    const Owned<JSCValue> userAgent(toValue(context.get(), m_userAgent));
    Owned<JSCValue> host;
    for (const auto &[name, text] : m_scripts) {
        // Each text should evaluate to a function. The first is called with the two native
        // functions and the user agent, and what it returns is passed to the others.
        const Owned<JSCValue> script(jsc_context_evaluate(context.get(), text.data(), text.size()));
        if (jsc_value_is_function(script.get()) && host)
            call(script.get(), {host.get()});
        else if (jsc_value_is_function(script.get()))
            host = call(script.get(), {asking.get(), leaving.get(), userAgent.get()});
        if (JSCException *failure = jsc_context_get_exception(context.get())) {
            logLine(name + " failed: " + shortened(jsc_exception_get_message(failure), 200));
            // Otherwise the next script would be blamed for this failure. The remaining scripts
            // still run.
            jsc_context_clear_exception(context.get());
        }
    }
    // Until the receiver is set, deliver() drops messages to this document.
    if (host && jsc_value_is_object(host.get()) && m_documents.count(id))
        m_documents[id].receiver.reset(jsc_value_object_get_property(host.get(), "receive"));
}

Owned<JSCValue> Documents::makeFunction(JSCContext *context, Native native)
{
    // The callable moves to the heap, since the script's function outlives this call.
    // JavaScriptCore hands it back after the arguments and has it deleted along with the function.
    const auto run = +[](GPtrArray *arguments, Native *native) { return (*native)(arguments); };
    return Owned<JSCValue>(jsc_value_new_function_variadic(
        context, nullptr, G_CALLBACK(run), new Native(std::move(native)),
        [](void *native) { delete static_cast<Native *>(native); }, JSC_TYPE_VALUE));
}

JSCValue *Documents::ask(uint32_t document, GPtrArray *arguments)
{
    JSCContext *context = jsc_context_get_current();
    Fields fields;
    for (guint i = 0; i < arguments->len; ++i)
        fields.push_back(toField(JSC_VALUE(arguments->pdata[i])));

    const std::optional<Fields> reply = m_host.ask(document, std::move(fields));
    // Without a reply the script gets an exception; a reply without fields gives it an empty
    // array.
    if (!reply) {
        jsc_context_throw_with_name(context, "RangeError", "The arguments are too large");
        return jsc_value_new_undefined(context);
    }
    return jsc_value_new_array_from_garray(context, toValues(context, *reply).get());
}

void Documents::deliver(const Message &message)
{
    const auto found = m_documents.find(message.document);
    if (found == m_documents.end() || !found->second.receiver)
        return;
    // The script may cause its document to be closed, which drops the entry's reference; this one
    // keeps the function and its context until the end.
    const Owned<JSCValue> receiver = share(found->second.receiver.get());
    JSCContext *context = jsc_value_get_context(receiver.get());
    const auto values = toValues(context, message.fields);
    auto **first = reinterpret_cast<JSCValue **>(values->pdata);
    call(receiver.get(), {first, first + values->len});
    // An exception from the receiver ends here, so that it isn't taken for that of a later call.
    jsc_context_clear_exception(context);
}

void Documents::close(uint32_t document)
{
    // This also drops the receiver, so messages still on their way from the host find no document.
    m_documents.erase(document);
    m_host.tell(Message::Close, document);
}

} // namespace velmo::web

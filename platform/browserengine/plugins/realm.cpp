/*
 * Joins one plug-in to one document. The page's requests come in through serve(), which picks a
 * member by verb; that member finds objects by number, calls the plug-in's hooks and answers
 * fields. The plug-in's own calls come through a static table that all plug-ins share, so each
 * callback finds its realm from the handle it is given. Both ways can nest, as a plug-in may call
 * the page while it serves it; m_depth counts this, and releases and sweeps are done only at the
 * outermost level.
 */
#include "plugins/realm.h"

namespace velmo::web {

namespace {

constexpr size_t maxArguments = 1024;

} // namespace

jsplugin_engine_callbacks Realm::callbacks = makeCallbacks();

jsplugin_engine_callbacks Realm::makeCallbacks()
{
    // Callbacks that aren't set below stay null in the plug-in's table.
    jsplugin_engine_callbacks table = {};
    table.createFunction = [](jsplugin_obj *reference, jsplugin_getter, jsplugin_setter,
                              jsplugin_function call, jsplugin_function, const char *,
                              jsplugin_destructor destructor, jsplugin_notify, jsplugin_obj **made) -> int {
        // The model only carries the callbacks to create(), which copies them to the real object.
        // A function keeps just its call and its destructor; the other parameters are ignored.
        Object model;
        model.kind = Object::Function;
        model.call = call;
        model.destructor = destructor;
        return call ? create(reference, model, made) : JSP_CREATE_FAILED;
    };
    table.createObject = [](jsplugin_obj *reference, jsplugin_getter getter, jsplugin_setter setter,
                            jsplugin_destructor destructor, jsplugin_notify trace, jsplugin_obj **made) {
        Object model;
        model.kind = Object::Native;
        model.getter = getter;
        model.setter = setter;
        model.destructor = destructor;
        model.trace = trace;
        return create(reference, model, made);
    };
    table.addPollFunction = [](jsplugin_obj *handle, unsigned milliseconds, jsplugin_poll poll) {
        const Object *object = Objects::behind(handle);
        if (!object || !poll)
            return -1;
        // The timer runs in the page's process: so the host only ever answers, and a page that hangs isn't
        // called.
        Realm &realm = *object->realm;
        // The size before the insertion is the new poll's number, so this must come before
        // emplace_back. Polls are never taken out, which keeps the numbers valid.
        realm.m_script.notify("plugin.poll",
                              {realm.m_index, double(realm.m_polls.size()), double(milliseconds)});
        realm.m_polls.emplace_back(handle, poll);
        return 0;
    };
    // Calls a function of the page. The 0 only says that the call was passed on: the unnamed
    // parameters are ignored, so no result is reported through them.
    table.callFunction = [](jsplugin_obj *, jsplugin_obj *, jsplugin_obj *handle, int count,
                            jsplugin_value *arguments, void *, void *) {
        const Object *function = Objects::behind(handle);
        // A plug-in's own function is refused here, and so is any call while the document unloads.
        if (!function || function->kind != Object::OfPage || function->realm->m_isUnloading)
            return -1;
        Realm &realm = *function->realm;
        Fields fields = {realm.m_index, double(function->number)};
        for (int i = 0; i < count; ++i)
            realm.m_objects.put(arguments[i], fields);
        realm.m_script.callBack("plugin.call", std::move(fields));
        return 0;
    };
    table.addUnloadListener = [](jsplugin_obj *handle, jsplugin_notify listener) {
        const Object *object = Objects::behind(handle);
        if (!object || !listener)
            return -1;
        object->realm->m_unloadListeners.emplace_back(handle, listener);
        return 0;
    };
    // Keeps a page object through the next sweep; on the plug-in's own objects the mark has no
    // effect.
    table.gcMark = [](jsplugin_obj *handle) {
        Object *object = Objects::behind(handle);
        if (object)
            object->isWanted = true;
        return object ? 0 : -1;
    };
    return table;
}

int Realm::create(jsplugin_obj *reference, const Object &model, jsplugin_obj **made)
{
    const Object *known = Objects::behind(reference);
    // The reference serves only to find the realm. Nothing can be created during unloading, so
    // destroyAll() isn't fed new objects by the destructors that it runs.
    Object *object =
        known && made && !known->realm->m_isUnloading ? known->realm->m_objects.make(model.kind) : nullptr;
    if (!object)
        return JSP_CREATE_FAILED;
    object->getter = model.getter;
    object->setter = model.setter;
    object->call = model.call;
    object->destructor = model.destructor;
    object->trace = model.trace;
    *made = object->handle;
    return JSP_CREATE_DONE;
}

// m_objects must be declared before m_root, which is made from it. As the first object made, the
// root gets number 0.
Realm::Realm(const Plugin &plugin, Script script, size_t index)
    : m_hooks(plugin.hooks()),
      m_script(script),
      m_index(double(index)),
      m_objects(*this),
      m_root(*m_objects.make(Object::Root))
{
    m_root.getter = m_hooks.globalGetter;
    m_root.setter = m_hooks.globalSetter;
}

Realm::~Realm()
{
    // Set before any plug-in code runs, so that create() and callFunction refuse from here on.
    m_isUnloading = true;
    // The list is moved out first, so a listener that adds another can't upset the loop; the added
    // one isn't run.
    for (const auto &[handle, listener] : std::exchange(m_unloadListeners, {})) {
        if (Objects::behind(handle))
            listener(handle);
    }
    // The objects go before destroyHook, and the root after it, because the hook still gets the
    // root's handle. Destroying the root also takes its handle off the shared table, which would
    // otherwise point into a dead realm.
    m_objects.destroyAll();
    if (m_hooks.destroyHook)
        m_hooks.destroyHook(m_root.handle);
    m_objects.destroy(m_root);
}

void Realm::start()
{
    if (m_hooks.initHook)
        m_hooks.initHook(m_root.handle);
}

Fields Realm::serve(const std::string &verb, Arguments &arguments)
{
    static constexpr std::pair<std::string_view, Fields (Realm::*)(Arguments &)> verbs[] = {
        {"get", &Realm::get},     {"set", &Realm::set},       {"call", &Realm::call},
        {"embed", &Realm::embed}, {"attach", &Realm::attach}, {"release", &Realm::release},
        {"poll", &Realm::poll},   {"trace", &Realm::trace},
    };
    // Stays empty for an unknown verb, as it does when a member refuses its arguments.
    Fields reply;
    ++m_depth;
    for (const auto &[name, member] : verbs) {
        if (name == verb)
            reply = (this->*member)(arguments);
    }
    --m_depth;
    return reply;
}

Fields Realm::outcome(int code, bool hasValue, const jsplugin_value &value) const
{
    Fields fields = {double(code)};
    // A value that the code doesn't promise is replaced by a zeroed one, so the reply has three
    // fields in either case: code, type and content.
    m_objects.put(hasValue ? value : jsplugin_value{}, fields);
    return fields;
}

/// The object and the name.
Fields Realm::get(Arguments &arguments)
{
    const Object *object = m_objects.find(arguments.integer());
    if (!object)
        return {};
    jsplugin_value value = {};
    const int code =
        object->getter ? object->getter(object->handle, arguments.text().c_str(), &value) : JSP_GET_NOT_FOUND;
    return outcome(code, code == JSP_GET_VALUE || code == JSP_GET_VALUE_CACHE || code == JSP_GET_EXCEPTION,
                   value);
}

/// The object, the name and a value.
Fields Realm::set(Arguments &arguments)
{
    const Object *object = m_objects.find(arguments.integer());
    if (!object)
        return {};
    const std::string &name = arguments.text();
    jsplugin_value value = m_objects.take(arguments);
    const int code =
        object->setter ? object->setter(object->handle, name.c_str(), &value) : JSP_PUT_NOT_FOUND;
    // The setter gets the value by address and may put its exception there, so it goes back only
    // with that code.
    return outcome(code, code == JSP_PUT_EXCEPTION, value);
}

/// The function, the object that it is called on, and values.
Fields Realm::call(Arguments &arguments)
{
    const Object *function = m_objects.find(arguments.integer());
    const Object *self = m_objects.find(arguments.integer());
    // The object called on must be a native one; the root or a function in its place gives an
    // empty reply.
    if (!function || function->kind != Object::Function || !self || self->kind != Object::Native)
        return {};
    std::vector<jsplugin_value> values;
    while (!arguments.atEnd()) {
        // 1024 values are accepted; one more and the function isn't called at all.
        if (values.size() == maxArguments)
            return {};
        values.push_back(m_objects.take(arguments));
    }
    jsplugin_value result = {};
    const int code =
        function->call(self->handle, function->handle, int(values.size()), values.data(), &result);
    return outcome(code, code == JSP_CALL_VALUE || code == JSP_CALL_EXCEPTION, result);
}

/// The names and values of an <object> element's attributes. Answers the number of its object.
Fields Realm::embed(Arguments &arguments)
{
    std::vector<jsplugin_attr> attributes;
    // Braces evaluate from left to right, so the name is read before the value.
    while (!arguments.atEnd())
        attributes.push_back({arguments.text().c_str(), arguments.text().c_str()});
    Object *object = m_hooks.handleObjectHook ? m_objects.make(Object::Native) : nullptr;
    if (!object)
        return {};
    // The hook writes its callbacks straight into the new object, which the page can reach by
    // number only after this reply.
    if (m_hooks.handleObjectHook(m_root.handle, object->handle, int(attributes.size()), attributes.data(),
                                 &object->getter, &object->setter, &object->destructor, &object->trace,
                                 &object->inserted, &object->removed) == JSP_CREATE_DONE)
        return {double(object->number)};
    // The hook may have set a destructor before it failed; clearing it keeps destroy() from
    // running it.
    object->destructor = nullptr;
    m_objects.destroy(*object);
    return {};
}

/// An element's object, and whether the element is in the document now.
Fields Realm::attach(Arguments &arguments)
{
    if (const Object *object = m_objects.find(arguments.integer())) {
        if (const jsplugin_notify hook = arguments.flag() ? object->inserted : object->removed)
            hook(object->handle);
    }
    return {};
}

/// An object that the page has let go of.
Fields Realm::release(Arguments &arguments)
{
    Object *object = m_objects.find(arguments.integer());
    // At a depth of 2 an outer request may still hold a pointer to the object, so it is left
    // alive.
    if (object && object != &m_root && m_depth == 1)
        m_objects.destroy(*object);
    return {};
}

/// The poll's number. Answers whether it goes on.
Fields Realm::poll(Arguments &arguments)
{
    const size_t index = arguments.integer();
    if (index >= m_polls.size())
        return {};
    // A copy, because the function may add polls and so move the vector's elements.
    const auto [handle, function] = m_polls[index];
    // A poll whose handle has died isn't called and answers false, which ends it.
    return {Objects::behind(handle) && function(handle) == JSP_POLL_AGAIN};
}

/// Answers the page's objects that the plug-in no longer needs.
Fields Realm::trace(Arguments &)
{
    // The sweep destroys page objects, which an outer call may have among its arguments.
    if (m_depth > 1)
        return {};
    // The hook marks what the plug-in still needs, so it must come before the sweep.
    if (m_hooks.gcTraceHook)
        m_hooks.gcTraceHook(m_root.handle);
    return m_objects.sweep();
}

} // namespace velmo::web

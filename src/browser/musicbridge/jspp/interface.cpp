/*
 * Connects native objects to the engine: it makes their script objects and answers the engine's
 * reads, writes and calls on them. Each static callback finds the native object through
 * `g_objects`, looks the member up by name and runs it inside `guarded`. A method reaches the page
 * as a function object that remembers only its name, and `_static_call` looks that name up again.
 * The record in `g_objects` holds the shared pointer that keeps the native object alive.
 */
#include "interface.h"

#include "objectmanager.h"
#include "values.h"

namespace jspp {

using namespace __detail;

namespace {

/// Empty for an unknown name.
template <class Table>
typename Table::mapped_type look_up(const Table &table, const typename Table::key_type &name)
{
    // Answers a copy, so a member that is running doesn't depend on its table entry.
    const auto found = table.find(name);
    return found == table.end() ? typename Table::mapped_type() : found->second;
}

} // namespace

void interface::try_register(const std::string &name, readable member)
{
    // Asks the virtual lookup, not just the table, so that names which a derived class answers
    // itself count as taken too.
    if (const readable known = _find_readable(name); known.call || known.get)
        throw std::runtime_error("Already registered");
    _readables[name] = std::move(member);
}

void interface::_function(const std::string &name, method member, const char *signature)
{
    try_register(name, {std::move(member), signature, {}});
}

void interface::_attribute_get(const std::string &name, getter member)
{
    try_register(name, {{}, nullptr, std::move(member)});
}

void interface::_attribute_set(const std::string &name, setter member)
{
    if (_find_setter(name))
        throw std::runtime_error("Already registered");
    _setters[name] = std::move(member);
}

void interface::_enum(const std::string &name, double value)
{
    // A constant can't change, so the engine may keep the value.
    _attribute_get(name, [value](result_context &result) { result.return_value(number_value(value), true); });
}

void interface::_enum(const std::string &name, const std::string &value)
{
    // The value holds only a pointer to the text, and the getter is copied at each lookup. The
    // copies share one string, so the pointer stays good when a copy is gone; a plain captured
    // string would die with it.
    _attribute_get(name, [text = std::make_shared<std::string>(value)](result_context &result) {
        result.return_value(text_value(text->c_str()), true);
    });
}

interface::readable interface::_find_readable(const std::string &name)
{
    return look_up(_readables, name);
}

interface::setter interface::_find_setter(const std::string &name)
{
    return look_up(_setters, name);
}

jsplugin_obj *interface::create_object(jsplugin_obj *owner)
{
    if (!owner)
        throw std::runtime_error("create_object(): owner_object is NULL");
    // Instances are kept by root, so any owner in the same document gets the same script object,
    // and the page sees one identity for one native object.
    jsplugin_obj *const root = g_objects.find_most_parent(owner);
    jsplugin_obj *made = instance_in(root);
    if (made)
        return made;
    if (g_opera_callbacks->createObject(owner, _static_getter, _static_setter, _static_destructor, _static_gc,
                                        &made) != JSP_CREATE_DONE)
        throw std::runtime_error("Create object failed");
    // Without this record the callbacks wouldn't find the native object, and nothing would hold it
    // on the script object's behalf.
    g_objects.add_object(made, root).native_object = shared_from_this();
    return _instances[root] = made;
}

void interface::create_object(jsplugin_obj *root, jsplugin_obj *element, jsplugin_getter *getter,
                              jsplugin_setter *setter, jsplugin_destructor *destructor, jsplugin_notify *gc)
{
    *getter = _static_getter;
    *setter = _static_setter;
    *destructor = _static_destructor;
    *gc = _static_gc;
    // The element isn't entered in `_instances`. If the same native object is later returned to
    // the page, `create_object(owner)` makes a separate script object for it.
    g_objects.add_object(element, root).native_object = shared_from_this();
}

jsplugin_obj *interface::instance_in(jsplugin_obj *root) const
{
    return look_up(_instances, root);
}

void interface::forget_instance(jsplugin_obj *root, jsplugin_obj *instance)
{
    // A native object may have further script objects, such as an <object> element. When one of
    // those goes, the entry for the recorded instance must stay.
    if (instance_in(root) == instance)
        _instances.erase(root);
}

jsplugin_obj *interface::create_function(jsplugin_obj *owner, const std::string &name, const char *signature)
{
    jsplugin_obj *const root = g_objects.find_most_parent(owner);
    jsplugin_obj *made = nullptr;
    if (g_opera_callbacks->createFunction(owner, nullptr, nullptr, _static_call, nullptr, signature,
                                          _static_destructor, nullptr, &made) != JSP_CREATE_DONE)
        throw std::runtime_error("Couldn't create JS function using create_function");
    // `_static_call` finds the method by this name; without it the function could not be called.
    g_objects.add_object(made, root).method_name = name;
    return made;
}

int interface::_static_getter(jsplugin_obj *object, const char *name, jsplugin_value *value)
{
    // The shared pointer keeps the native object alive while its member runs, even if the script
    // object's record is removed meanwhile.
    const auto self = g_objects.native_of(object);
    if (!self)
        return JSP_GET_NOT_FOUND;
    return guarded(object, value, JSP_GET_EXCEPTION, [&] {
        result_context result(object, value);
        // Methods come first, then getters, and the index getter sees only names that neither
        // knows. Each read of a method makes a new function object, so the answer is marked to be
        // kept and the engine needn't ask again.
        if (const readable member = self->_find_readable(name); member.call)
            result.return_value({JSP_TYPE_PLUGIN_OBJECT, {create_function(object, name, member.signature)}},
                                true);
        else if (member.get)
            member.get(result);
        else if (self->_index_getter)
            self->_index_getter(name, result);
        else
            return JSP_GET_NOT_FOUND;
        return result.getter_code();
    });
}

int interface::_static_setter(jsplugin_obj *object, const char *name, jsplugin_value *value)
{
    const auto self = g_objects.native_of(object);
    if (!self)
        return JSP_PUT_NOT_FOUND;
    return guarded(object, value, JSP_PUT_EXCEPTION, [&] {
        // The assigned value is handed over as a list of one, so setters read it as argument 0. If
        // one throws, the same value carries the text back.
        parameter_context parameters(object, 1, value);
        if (const setter member = self->_find_setter(name))
            member(parameters);
        else if (self->_index_setter)
            self->_index_setter(name, parameters);
        else
            return JSP_PUT_NOT_FOUND;
        return JSP_PUT_DONE;
    });
}

int interface::_static_call(jsplugin_obj *object, jsplugin_obj *function, int count,
                            jsplugin_value *arguments, jsplugin_value *result)
{
    // The method is looked up in the object on which the page calls, not in the one from which it
    // read the function. If that object has no method of that name, the answer is
    // JSP_CALL_NO_METHOD.
    const auto self = g_objects.native_of(object);
    const _s_object_private *called = g_objects.find(function);
    const method member = self && called ? self->_find_readable(called->method_name).call : nullptr;
    if (!member)
        return JSP_CALL_NO_METHOD;
    return guarded(object, result, JSP_CALL_EXCEPTION, [&] {
        function_context call(object, count, arguments, result);
        member(call);
        return call.has_result() ? JSP_CALL_VALUE : JSP_CALL_NO_VALUE;
    });
}

int interface::_static_destructor(jsplugin_obj *object)
{
    // Drops the record and with it this script object's share of the native object.
    g_objects.remove_object(object);
    return JSP_DESTROYED;
}

} // namespace jspp

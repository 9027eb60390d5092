/*
 * Holds page objects for native code and builds the arguments for calling them. Copies of an
 * `object` share one data record, and a list of weak pointers to these records lets a whole
 * document be marked or invalidated at once. That list has no lock, so wrapping, marking and
 * invalidating belong on the engine's thread. Parameters are stored as small functions and become
 * engine values only when the call is made, in the document where it runs.
 */
#include "object.h"

#include "callbackmanager.h"
#include "interface.h"
#include "objectmanager.h"
#include "values.h"

#include <algorithm>

namespace jspp {

using namespace __detail;

object::object(jsplugin_obj *handle, jsplugin_obj *owner) : _data(std::make_shared<_s_data>())
{
    _data->handle = handle;
    _data->root = g_objects.find_most_parent(owner);
    _data->owner = g_objects.native_of(owner);
    active_objects().push_back(_data);
}

std::vector<opera::weak_ptr<object::_s_data>> &object::active_objects()
{
    // Never destroyed, so it can still be used while other statics are being torn down.
    static auto &all = *new std::vector<opera::weak_ptr<_s_data>>;
    return all;
}

std::vector<opera::shared_ptr<object::_s_data>> object::held_in(jsplugin_obj *root)
{
    auto &all = active_objects();
    std::vector<opera::shared_ptr<_s_data>> held;
    // Does two jobs in one pass: it tells `remove_if` which entries are dead or invalid, and
    // collects the live ones of this document. Entries of other documents stay in the list
    // untouched.
    const auto sort_out = [&](const opera::weak_ptr<_s_data> &entry) {
        const auto data = entry.lock();
        if (!data || !data->is_valid)
            return true;
        if (data->root == root)
            held.push_back(data);
        return false;
    };
    all.erase(std::remove_if(all.begin(), all.end(), sort_out), all.end());
    return held;
}

void object::mark_all(jsplugin_obj *root)
{
    for (const auto &data : held_in(root)) {
        g_opera_callbacks->gcMark(data->handle);
        // Marks the script object through which the page handed the object over, so that it lives
        // as long as what it holds.
        if (jsplugin_obj *owner = data->owner ? data->owner->instance_in(root) : nullptr)
            g_opera_callbacks->gcMark(owner);
    }
}

void object::invalidate_all(jsplugin_obj *root)
{
    // `held_in` answers shared pointers, so the records survive the loop even when releasing an
    // owner destroys the last `object` that used one.
    for (const auto &data : held_in(root)) {
        data->is_valid = false;
        // Breaks a cycle: a native object may hold a listener whose record holds that same native
        // object, and neither would ever be freed.
        data->owner.reset();
    }
}

void object::require_valid() const
{
    if (!valid())
        throw std::runtime_error("object hasn't been initialized yet, therefore can't be called");
}

void object::call(const call_parameters &parameters) const
{
    require_valid();
    std::vector<jsplugin_value> values;
    // Text values point into `parameters`, which must therefore last until the call returns.
    parameters.generate_values(root(), values);
    g_opera_callbacks->callFunction(root(), nullptr, handle(), int(values.size()),
                                    values.empty() ? nullptr : values.data(), nullptr, nullptr);
}

void object::call_delayed(const call_parameters &parameters) const
{
    require_valid();
    g_callback_manager._add_call_request(root(), *this, parameters);
}

void call_parameters::add_value(const jsplugin_value &value)
{
    entries.push_back([value](jsplugin_obj *) { return value; });
}

void call_parameters::add(double number)
{
    add_value(number_value(number));
}

void call_parameters::add(bool flag)
{
    add_value(boolean_value(flag));
}

void call_parameters::add_null()
{
    add_value({JSP_TYPE_NULL, {}});
}

void call_parameters::add_undefined()
{
    add_value({});
}

void call_parameters::add(const std::string &text)
{
    // The pointer goes to the copy inside the stored function, not to the caller's string.
    entries.push_back([text](jsplugin_obj *) { return text_value(text.c_str()); });
}

void call_parameters::add(const object &held)
{
    // Validity is tested when the call is made. An object whose document has unloaded since it was
    // added arrives as undefined.
    entries.push_back([held](jsplugin_obj *) {
        return held ? jsplugin_value{JSP_TYPE_PAGE_OBJECT, {held.handle()}} : jsplugin_value{};
    });
}

void call_parameters::add(opera::shared_ptr<interface> native)
{
    if (!native)
        return add_null();
    // Holds the native object until the call, which may come much later, and makes its script
    // object in the called function's document.
    entries.push_back([native](jsplugin_obj *owner) {
        return jsplugin_value{JSP_TYPE_PLUGIN_OBJECT, {native->create_object(owner)}};
    });
}

void call_parameters::generate_values(jsplugin_obj *owner, std::vector<jsplugin_value> &values) const
{
    for (const auto &get_value : entries)
        values.push_back(get_value(owner));
}

} // namespace jspp

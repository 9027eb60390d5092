#include "objectmanager.h"

#include "interface.h"

namespace jspp::__detail {

object_manager &g_objects = *new object_manager;
jsplugin_engine_callbacks *g_opera_callbacks = nullptr;

_s_object_private &object_manager::add_object(jsplugin_obj *object, jsplugin_obj *parent)
{
    _s_object_private &record = records[object];
    record.root = find_most_parent(parent);
    object->plugin_private = &record;
    return record;
}

void object_manager::remove_object(jsplugin_obj *object)
{
    const auto entry = records.extract(object);
    if (!entry)
        return;
    object->plugin_private = nullptr;
    if (const _s_object_private &record = entry.mapped(); record.native_object)
        record.native_object->forget_instance(record.root, object);
}

void object_manager::remove_parent(jsplugin_obj *root)
{
    for (auto &[object, record] : records) {
        if (record.root != root)
            continue;
        if (record.native_object)
            record.native_object->forget_instance(root, object);
        record.root = nullptr;
    }
}

_s_object_private *object_manager::find(jsplugin_obj *object)
{
    const auto found = records.find(object);
    return found == records.end() ? nullptr : &found->second;
}

opera::shared_ptr<interface> object_manager::native_of(jsplugin_obj *object)
{
    const _s_object_private *record = find(object);
    return record ? record->native_object : nullptr;
}

jsplugin_obj *object_manager::find_most_parent(jsplugin_obj *object)
{
    const _s_object_private *record = find(object);
    if (record && !record->root)
        throw std::runtime_error("Can't find the parent of the given object!");
    return record ? record->root : object;
}

const char *object_manager::keep_text(jsplugin_obj *object, const std::string &text)
{
    _s_object_private *record = find(object);
    return ((record ? record->result_text : text_of_roots) = text).c_str();
}

} // namespace jspp::__detail

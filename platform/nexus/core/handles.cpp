/*
 * Finds objects by handle number under one lock, which is held for the table alone and not while
 * callbacks end or objects close. Closing first takes the object out of the table, so that new
 * calls no longer find it, then ends its callbacks, then closes the object itself.
 */
#include "core/handles.h"

#include <map>
#include <mutex>

namespace velmo::nexus::handles {

namespace {

struct Table {
    std::mutex mutex;
    std::map<uintptr_t, std::shared_ptr<Object>> objects;
    uintptr_t last = 0x1000;
};

Table &table()
{
    // Never destroyed: the layer's threads may still run while the process exits.
    static Table &table = *new Table;
    return table;
}

std::shared_ptr<Object> take(const void *handle)
{
    const std::lock_guard lock(table().mutex);
    // Finding and removing are one step, so if two threads close the same handle only one gets the
    // object.
    auto node = table().objects.extract(uintptr_t(handle));
    return node ? std::move(node.mapped()) : nullptr;
}

const void *youngest()
{
    const std::lock_guard lock(table().mutex);
    // Numbers only grow, so the greatest key is the youngest handle.
    return table().objects.empty() ? nullptr : reinterpret_cast<void *>(table().objects.rbegin()->first);
}

} // namespace

void *addObject(std::shared_ptr<Object> object)
{
    const std::lock_guard lock(table().mutex);
    // Callers pass handles around as pointers, so they are aligned like pointers.
    table().last += alignof(std::max_align_t);
    table().objects[table().last] = std::move(object);
    return reinterpret_cast<void *>(table().last);
}

std::shared_ptr<Object> findObject(const void *handle)
{
    const std::lock_guard lock(table().mutex);
    const auto found = table().objects.find(uintptr_t(handle));
    return found == table().objects.end() ? nullptr : found->second;
}

void closeObject(const void *handle)
{
    if (const auto object = take(handle)) {
        for (Callback *callback : object->callbacks())
            callback->close();
        object->close();
    }
}

void closeAll()
{
    // Looked up afresh each time, as closing one object may change the table.
    while (const void *handle = youngest())
        closeObject(handle);
}

} // namespace velmo::nexus::handles

using namespace velmo::nexus;

void NEXUS_StopCallbacks(void *handle)
{
    if (const auto object = handles::findObject(handle))
        for (Callback *callback : object->callbacks())
            callback->suspend();
}

void NEXUS_StartCallbacks(void *handle)
{
    if (const auto object = handles::findObject(handle))
        for (Callback *callback : object->callbacks())
            callback->resume();
}

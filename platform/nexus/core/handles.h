#pragma once

#include "core/callback.h"

#include <memory>
#include <vector>

namespace velmo::nexus {

/// What a handle stands for. The handle table owns it; a call keeps it alive while it works, so it may
/// still be called for a moment after close().
class Object {
public:
    Object() = default;
    Object(const Object &) = delete;
    virtual ~Object() = default;

    /// Runs once, when the handle is closed and its callbacks have ended: stop threads and give back here.
    virtual void close() {}

    const std::vector<Callback *> &callbacks() const { return m_callbacks; }

private:
    friend class Callback;
    std::vector<Callback *> m_callbacks;
};

/// The process's handle table. Handles are serial numbers and never used twice.
namespace handles {

void *addObject(std::shared_ptr<Object> object);
std::shared_ptr<Object> findObject(const void *handle);
void closeObject(const void *handle);
/// The youngest first.
void closeAll();

/// add<NEXUS_DisplayHandle>(object)
template <class Handle>
Handle add(std::shared_ptr<Object> object)
{
    return static_cast<Handle>(addObject(std::move(object)));
}

/// Null for a null or stale handle, and for one of another kind.
template <class Kind>
std::shared_ptr<Kind> find(const void *handle)
{
    return std::dynamic_pointer_cast<Kind>(findObject(handle));
}

/// Makes the handle stale, ends its callbacks and closes its object.
template <class Kind>
void close(const void *handle)
{
    if (find<Kind>(handle))
        closeObject(handle);
}

} // namespace handles

} // namespace velmo::nexus

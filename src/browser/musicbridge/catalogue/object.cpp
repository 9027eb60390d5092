/*
 * Keeps the set of wrappers that still listen, so that a library callback reaches only those.
 */
#include "object.h"

#include <set>
#include <utility>

namespace {

std::set<const void *> &listeningWrappers()
{
    // Never destroyed, so a wrapper that dies during process exit still finds it.
    static auto &wrappers = *new std::set<const void *>;
    return wrappers;
}

} // namespace

bool Object::instanceExists(const void *userdata)
{
    return listeningWrappers().count(userdata);
}

void Object::listensUntilRelease(std::function<void()> removeCallbacks)
{
    m_removeCallbacks = std::move(removeCallbacks);
    listeningWrappers().insert(this);
}

void Object::stopListening()
{
    // The erase succeeds once, so a second release, or one of a class object, removes nothing.
    if (listeningWrappers().erase(this))
        m_removeCallbacks();
}

void raiseOn(void *userdata, const char *event,
             const std::function<void(jspp::call_parameters &)> &addArguments)
{
    if (!Object::instanceExists(userdata))
        return;
    trace(event);
    try {
        auto *wrapper = static_cast<Object *>(userdata);
        // This reference keeps the wrapper alive while listeners run, even if they drop theirs.
        auto arguments = jspp::call_parameters::of(wrapper->shared_from_this());
        addArguments(arguments);
        wrapper->dispatch_event_parameters(event, arguments);
    } catch (const std::exception &error) {
        trace(event, error.what());
    }
}

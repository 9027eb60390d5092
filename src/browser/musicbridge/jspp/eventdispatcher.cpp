/*
 * Keeps page functions by event name and, when an event is raised, queues a call for each in the
 * callback manager. The mutex guards the listeners, because events may come from other threads
 * than the page's calls. The event attributes are kept apart from the listeners and aren't under
 * that mutex. Each access to the listeners first drops those whose document has gone.
 */
#include "eventdispatcher.h"

#include "callbackmanager.h"

namespace jspp {

interface::readable event_dispatcher::_find_readable(const std::string &name)
{
    // Found by name instead of being registered in each object. Registering either name in a
    // derived class throws, because the check for taken names comes through here too.
    if (name == "addEventListener")
        return {[this](function_context &call) { add_event_listener(call); }, "so", {}};
    if (name == "removeEventListener")
        return {[this](function_context &call) { remove_event_listener(call); }, "s-", {}};
    // An attribute that was never set gets an empty entry here and reads as null.
    if (is_event_attribute(name))
        return {{}, nullptr, [=](result_context &result) { result.return_object(attribute_values[name]); }};
    return interface::_find_readable(name);
}

interface::setter event_dispatcher::_find_setter(const std::string &name)
{
    // A value that isn't a page object throws, and the attribute keeps what it had.
    if (is_event_attribute(name))
        return [=](parameter_context &value) { attribute_values[name] = value.object(0); };
    return interface::_find_setter(name);
}

bool event_dispatcher::is_event_attribute(const std::string &name) const
{
    for (const char *const *known = attribute_names; known && *known; ++known) {
        if (name == *known)
            return true;
    }
    return false;
}

void event_dispatcher::add_event_listener(function_context &call)
{
    const std::string name = call.string(0);
    const object listener = call.object(1);
    const opera::MutexScopedLock lock(listener_mutex);
    drop_invalid_listeners();
    // Duplicates are kept: a function that is added twice is called twice for each event.
    listeners.emplace(name, listener);
}

void event_dispatcher::remove_event_listener(function_context &call)
{
    const std::string name = call.string(0);
    const opera::MutexScopedLock lock(listener_mutex);
    drop_invalid_listeners();
    const auto [first, end] = listeners.equal_range(name);
    // With the name alone, all listeners of that name go, whichever document added them.
    if (call.parameter_count() != 2) {
        listeners.erase(first, end);
    } else if (first != end) {
        const object unwanted = call.object(1);
        // Only the first match goes, so a function that was added twice still has one entry left.
        if (const auto found =
                std::find_if(first, end, [&](const auto &entry) { return entry.second == unwanted; });
            found != end)
            listeners.erase(found);
    }
}

void event_dispatcher::dispatch_event_parameters(const std::string &name, const call_parameters &parameters)
{
    // The queue's mutex is taken inside this one. The manager holds its own mutex only to add or
    // take, never while it runs page functions, so the two can't block each other.
    const opera::MutexScopedLock lock(listener_mutex);
    drop_invalid_listeners();
    // Each call is queued under the listener's own document, so one event can reach several
    // documents, each at its own poll.
    for (auto [entry, end] = listeners.equal_range(name); entry != end; ++entry)
        __detail::g_callback_manager._add_call_request(entry->second.root(), entry->second, parameters);
}

void event_dispatcher::drop_invalid_listeners()
{
    for (auto entry = listeners.begin(); entry != listeners.end();)
        entry = entry->second.valid() ? std::next(entry) : listeners.erase(entry);
}

} // namespace jspp

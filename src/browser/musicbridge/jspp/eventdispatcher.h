#pragma once

#include "interface.h"

namespace jspp {

/// An object to which pages add listeners. Any thread may raise an event; the listeners run at their
/// document's next poll.
class event_dispatcher : public interface {
public:
    template <class... Values>
    void dispatch_event(const std::string &name, const Values &...values)
    {
        dispatch_event_parameters(name, call_parameters::of(values...));
    }
    void dispatch_event_parameters(const std::string &name, const call_parameters &parameters);

protected:
    /// Attributes such as "onLoggedIn", which keep a function and give it back. No event calls it. The list
    /// is the class's, and ends with a null.
    void _event_attributes(const char *const *names) { attribute_names = names; }

    readable _find_readable(const std::string &name) override;
    setter _find_setter(const std::string &name) override;

private:
    bool is_event_attribute(const std::string &name) const;
    void add_event_listener(function_context &call);
    void remove_event_listener(function_context &call);
    void drop_invalid_listeners();

    opera::Mutex listener_mutex;
    std::multimap<std::string, object> listeners;
    const char *const *attribute_names = nullptr;
    std::map<std::string, object> attribute_values;
};

} // namespace jspp

#pragma once

/// The engine may not be called from inside its notifications, so what they cause waits here until the slice
/// is over. All on the host's one thread.

#include <browserengine/events.h>

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace velmo::browser {

class OperaAction {
public:
    virtual ~OperaAction() = default;
    virtual void execute() = 0;
    /// Its name in the log.
    virtual std::string Type() const = 0;
};

class OperaActionQueue {
public:
    static constexpr size_t capacity = 200;

    /// False when the queue is full; the action is dropped.
    bool add(std::unique_ptr<OperaAction> action);
    /// In their order, and with those that are added meanwhile.
    void executeAll();
    void clean() { m_actions.clear(); }

private:
    std::vector<std::unique_ptr<OperaAction>> m_actions;
};

/// A notification that is handled later, from a copy of its record. Dialogs are not copied.
class NotificationAction : public OperaAction {
public:
    using Handler = std::function<void(GOGI_OperaWindow *, int event, const GogiOperaEventData &)>;

    NotificationAction(Handler handler, GOGI_OperaWindow *window, int event, const GogiOperaEventData &data);
    NotificationAction(const NotificationAction &) = delete;
    NotificationAction &operator=(const NotificationAction &) = delete;

    void execute() override { m_handler(m_window, m_event, m_data); }
    std::string Type() const override { return "NotificationAction: " + std::to_string(m_event); }

private:
    const Handler m_handler;
    GOGI_OperaWindow *const m_window;
    const int m_event;
    const std::string m_url;
    const std::string m_scheme;
    const std::string m_text;
    /// Its texts are the three above.
    GogiOperaEventData m_data;
};

/// The engine's texts may be null.
inline std::string textOf(const char *text)
{
    return text ? text : "";
}

} // namespace velmo::browser

#include "actionqueue.h"

#include "log.h"

namespace velmo::browser {

bool OperaActionQueue::add(std::unique_ptr<OperaAction> action)
{
    if (m_actions.size() >= capacity) {
        LOG_ERROR("Action queue full, dropping action %s", action->Type().c_str());
        return false;
    }
    m_actions.push_back(std::move(action));
    return true;
}

void OperaActionQueue::executeAll()
{
    for (size_t i = 0; i < m_actions.size(); ++i)
        m_actions[i]->execute();
    clean();
}

NotificationAction::NotificationAction(Handler handler, GOGI_OperaWindow *window, int event,
                                       const GogiOperaEventData &data)
    : m_handler(std::move(handler)),
      m_window(window),
      m_event(event),
      m_url(textOf(data.url)),
      m_scheme(textOf(data.scheme)),
      m_text(textOf(data.text)),
      m_data(data)
{
    m_data.url = m_url.c_str();
    m_data.scheme = m_scheme.c_str();
    m_data.text = m_text.c_str();
    m_data.dialog = {};
    m_data.authentication = {};
}

} // namespace velmo::browser

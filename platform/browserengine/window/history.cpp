#include "window/history.h"

namespace velmo::web {

namespace {

/// As many as WebKit's list has.
constexpr size_t maxPassedOver = 100;

/// An app's menu may be "menu.html" at first, and "menu.html#" on the way back to it.
std::string addressOf(WebKitBackForwardListItem *item)
{
    std::string url = orEmpty(item ? webkit_back_forward_list_item_get_uri(item) : nullptr);
    if (!url.empty() && url.back() == '#')
        url.pop_back();
    return url;
}

} // namespace

History::History(WebKitWebView *view) : m_view(view), m_list(webkit_web_view_get_back_forward_list(view))
{
    m_signals.connect(m_list, "changed", [this](WebKitBackForwardListItem *added, void *) {
        if (!added)
            return;
        m_passedOver.erase(addressOf(added));
        const std::string last = addressOf(webkit_back_forward_list_get_back_item(m_list));
        if (!m_passesOver)
            m_passedOver.erase(last);
        else if (m_passedOver.size() < maxPassedOver)
            m_passedOver.insert(last);
    });
}

WebKitBackForwardListItem *History::pageBefore() const
{
    const std::string present = addressOf(webkit_back_forward_list_get_current_item(m_list));
    bool isReturn = false;
    for (int step = -1;; --step) {
        WebKitBackForwardListItem *item = webkit_back_forward_list_get_nth_item(m_list, step);
        const std::string address = addressOf(item);
        if (m_passedOver.count(address))
            isReturn = true;
        else if (!item || !isReturn || address != present)
            return item;
    }
}

WebKitBackForwardListItem *History::pageAfter() const
{
    return webkit_back_forward_list_get_forward_item(m_list);
}

void History::keyDown(bool isBack)
{
    m_passesOver = isBack;
    m_urlAtKey = orEmpty(webkit_web_view_get_uri(m_view));
}

bool History::hasMoved() const
{
    return m_urlAtKey != orEmpty(webkit_web_view_get_uri(m_view));
}

} // namespace velmo::web

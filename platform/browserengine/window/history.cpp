/*
 * Works out where Back and Forward lead by walking WebKit's own list. A key press notes its
 * direction and the address of that moment. If the list gains an entry after Back, the address
 * just left is marked on the current entry and those behind it, and pageBefore() steps over the
 * marks.
 */
#include "window/history.h"

namespace velmo::web {

namespace {

constexpr char passedOver[] = "velmo-passed-over";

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
        if (added && m_passesOver)
            passOver(addressOf(webkit_back_forward_list_get_back_item(m_list)));
    });
}

void History::passOver(const std::string &address)
{
    for (int step = 0; auto *item = webkit_back_forward_list_get_nth_item(m_list, step); --step) {
        if (addressOf(item) == address)
            g_object_set_data(G_OBJECT(item), passedOver, this);
    }
}

WebKitBackForwardListItem *History::pageBefore() const
{
    const std::string present = addressOf(webkit_back_forward_list_get_current_item(m_list));
    bool isReturn = false;
    // Say the present page is A, with a marked B and then an older A behind it. B sets isReturn,
    // the older A is skipped as the same page, and the null beyond it ends the walk.
    for (int step = -1;; --step) {
        WebKitBackForwardListItem *item = webkit_back_forward_list_get_nth_item(m_list, step);
        if (item && g_object_get_data(G_OBJECT(item), passedOver))
            isReturn = true;
        else if (!item || !isReturn || addressOf(item) != present)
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

#pragma once

#include "base/glib.h"

#include <wpe/webkit.h>

namespace velmo::web {

/// What pages keep on the disk. Part of WebKit, on the engine's thread.
class Storage {
public:
    /// Without a home, pages keep nothing.
    explicit Storage(const std::string &home);

    WebKitWebsiteDataManager *manager() const { return m_manager.get(); }
    /// Whether the disk runs full, and pages have a share in that.
    bool isTooLarge() const;
    /// Drops what pages have stored since the engine started; if that was not enough, the next time all.
    void clear(std::function<void()> cleared);
    /// Only while no network process runs, which reads them all when it starts.
    void dropHoardedCookies() const;

private:
    const std::string m_home;
    const Owned<WebKitWebsiteDataManager> m_manager;
    gint64 m_since = g_get_monotonic_time();
    Calls m_calls;
};

} // namespace velmo::web

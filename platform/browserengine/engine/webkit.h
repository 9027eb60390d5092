#pragma once

#include "engine/profile.h"
#include "engine/storage.h"

#include <browserengine/opera.h>

#include <wpe/webkit.h>

namespace velmo::web {

/// WebKit as this engine sets it up: what all windows share. Owned by the engine, on its thread.
class WebKit {
public:
    /// Null when its display backend doesn't start. Changes the environment that child processes get.
    static std::unique_ptr<WebKit> start(const Profile &profile, const GOGI_FontFamilies &families,
                                         std::vector<std::string> fontFiles);
    /// The engine's scripts, style sheet and error page.
    static std::string dataFolder();

    /// A window has a context of its own, so that its web processes know whose they are.
    Owned<WebKitWebContext> makeContext(const std::string &socketName, int window) const;
    static Owned<WebKitUserContentManager> makeContent();

    WebKitSettings *settings() const { return m_settings.get(); }
    Storage &storage() { return m_storage; }
    WebKitCookieManager *cookies() const
    {
        return webkit_website_data_manager_get_cookie_manager(m_storage.manager());
    }

    /// For windows that are made afterwards. WebKit's own setting refuses a text with a comma, so the
    /// extension puts this one in its place.
    std::string userAgent() const;
    void setUserAgentExtension(const std::string &text) { m_extension = "; " + text; }
    void setUserAgentSuffix(const std::string &text) { m_suffix = text; }

private:
    WebKit(const Profile &profile, const GOGI_FontFamilies &families, std::vector<std::string> fontFiles);

    std::string m_language;
    std::vector<std::string> m_fontFiles;
    Storage m_storage;
    Owned<WebKitSettings> m_settings;
    std::string m_extension, m_suffix;
};

} // namespace velmo::web

#pragma once

#include "plugins/realm.h"

namespace velmo::web {

/// The plug-ins that one document may use; it can name no others. Owned by the document.
class DocumentPlugins {
public:
    DocumentPlugins(const std::vector<Plugin> &plugins, Script script, const UrlParts &origin);

    Fields serve(const std::string &verb, Arguments &arguments);

private:
    Fields describe() const;

    const Script m_script;
    std::vector<const Plugin *> m_allowed;
    /// By their place in that list, from their first use on.
    std::map<size_t, Realm> m_realms;
};

} // namespace velmo::web

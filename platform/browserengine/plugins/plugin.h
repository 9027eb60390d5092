#pragma once

#include "base/files.h"

#include <browserengine/jsplugin.h>

#include <vector>

namespace velmo::web {

/// A script plug-in that has been loaded, and stays so until the process ends.
class Plugin {
public:
    /// The program's own, if it has one, then the folder's in the order of their names.
    static std::vector<Plugin> loadAll(const std::string &folder);

    explicit Plugin(const jsplugin_capability_table &hooks) : m_hooks(&hooks) {}

    const jsplugin_capability_table &hooks() const { return *m_hooks; }
    std::vector<std::string> globalNames() const;
    std::vector<std::string> objectTypes() const;
    bool allows(const UrlParts &origin) const;

private:
    const jsplugin_capability_table *m_hooks;
};

} // namespace velmo::web

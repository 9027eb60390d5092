/*
 * Finds script plug-ins in the program itself and in a folder of shared libraries, and asks them
 * what they offer. Loading swaps tables: the plug-in gets the address of Realm::callbacks and
 * gives back its own hooks, which the other methods read. No library is closed here, so the hooks'
 * addresses stay good.
 */
#include "plugins/plugin.h"

#include "plugins/realm.h"

#include <dlfcn.h>
#include <glob.h>

namespace velmo::web {

namespace {

std::vector<std::string> listOf(const char *const *texts)
{
    std::vector<std::string> list;
    // The array ends with a null pointer; a null array counts as empty.
    while (texts && *texts)
        list.emplace_back(*texts++);
    return list;
}

/// Null when the library is no plug-in.
const jsplugin_capability_table *enter(void *library)
{
    const auto entry = reinterpret_cast<decltype(&jsplugin_capabilities)>(
        library ? dlsym(library, "jsplugin_capabilities") : nullptr);
    jsplugin_capability_table *hooks = nullptr;
    // An entry that answers anything but 0 is refused, even if it has set the hooks.
    return entry && entry(&hooks, &Realm::callbacks) == 0 ? hooks : nullptr;
}

} // namespace

std::vector<Plugin> Plugin::loadAll(const std::string &folder)
{
    std::vector<Plugin> plugins;
    // A null name opens the running program, so a plug-in linked into it is found by the same
    // symbol.
    if (const auto *hooks = enter(dlopen(nullptr, RTLD_NOW)))
        plugins.emplace_back(*hooks);

    // Zeroed, so that listOf() sees a null array when nothing matches.
    glob_t found = {};
    glob((folder + "/*.so").c_str(), 0, nullptr, &found);
    for (const std::string &path : listOf(found.gl_pathv)) {
        // An empty name, as of a link that leads nowhere, would mean the program itself.
        const std::string library = realPath(path);
        if (const auto *hooks =
                library.empty() ? nullptr : enter(dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL)))
            plugins.emplace_back(*hooks);
        else
            logLine("Can't load the plug-in " + path + ": " + orEmpty(dlerror()));
    }
    globfree(&found);
    return plugins;
}

std::vector<std::string> Plugin::globalNames() const
{
    return listOf(m_hooks->globalNames);
}

std::vector<std::string> Plugin::objectTypes() const
{
    return listOf(m_hooks->objectTypes);
}

bool Plugin::allows(const UrlParts &origin) const
{
    if (origin.scheme.empty())
        return false;
    // A plug-in that doesn't judge origins itself is given to local files alone.
    if (!m_hooks->allowAccessHook)
        return origin.scheme == "file";
    return m_hooks->allowAccessHook(origin.scheme.c_str(), origin.host.c_str(), origin.port);
}

} // namespace velmo::web

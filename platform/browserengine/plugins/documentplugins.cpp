/*
 * Picks the plug-ins that a document's origin may use and passes the page's requests on to them.
 * Any verb but "list" is followed by a plug-in's index, and that plug-in's realm reads the rest.
 */
#include "plugins/documentplugins.h"

namespace velmo::web {

DocumentPlugins::DocumentPlugins(const std::vector<Plugin> &plugins, Script script, const UrlParts &origin)
    : m_script(script)
{
    for (const Plugin &plugin : plugins) {
        // Keeps the address of the caller's element, so that vector must outlive this object and
        // must not reallocate.
        if (plugin.allows(origin))
            m_allowed.push_back(&plugin);
    }
}

Fields DocumentPlugins::serve(const std::string &verb, Arguments &arguments)
{
    if (verb == "list")
        return describe();
    const size_t index = arguments.integer();
    if (index >= m_allowed.size())
        return {};
    const auto [realm, isNew] = m_realms.try_emplace(index, *m_allowed[index], m_script, index);
    // Started once it is in the map, whose nodes don't move, so addresses taken during the start
    // stay good.
    if (isNew)
        realm->second.start();
    return realm->second.serve(verb, arguments);
}

/// Two texts for each plug-in: its global names and its object types, each followed by a blank.
Fields DocumentPlugins::describe() const
{
    Fields fields;
    for (const Plugin *plugin : m_allowed) {
        for (const auto &words : {plugin->globalNames(), plugin->objectTypes()}) {
            std::string line;
            for (const std::string &word : words)
                line += word + ' ';
            fields.push_back(line);
        }
    }
    return fields;
}

} // namespace velmo::web

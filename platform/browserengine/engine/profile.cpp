/*
 * Reads the key files of the resource and home folders into two maps, once, in the constructor.
 * Both language files go into the same map, so their order decides which text wins. Lookups go
 * through find(), which treats an empty value like a missing one, and the callers then fall back
 * to null, "en" or the key itself.
 */
#include "engine/profile.h"

#include "base/files.h"

namespace velmo::web {

Profile::Profile() : m_resources(orEmpty(g_getenv("OPERA_DIR"))), m_home(orEmpty(g_getenv("OPERA_HOME")))
{
    // Without OPERA_DIR, the resources are looked for in "opera_dir" beside the running
    // executable.
    if (m_resources.empty())
        m_resources = folderOf(realPath("/proc/self/exe")) + "/opera_dir";
    read(m_resources + "/locale/en.lng", m_language);
    if (m_home.empty())
        return;
    g_mkdir_with_parents(m_home.c_str(), 0700);
    read(m_home + "/opera.ini", m_preferences);
    // Read after the English texts, whose entries it overwrites; those it lacks stay English.
    read(m_home + "/current.lng", m_language);
}

const char *Profile::preference(const std::string &section, const std::string &key) const
{
    return find(m_preferences, section, key);
}

std::string Profile::language() const
{
    const char *code = find(m_language, "Info", "Language");
    return code ? code : "en";
}

std::string Profile::text(const std::string &key) const
{
    const char *text = find(m_language, "Translation", key);
    return text ? text : key;
}

void Profile::read(const std::string &path, Entries &entries)
{
    using List = Owned<char *, g_strfreev>;
    const Owned<GKeyFile, g_key_file_unref> file(g_key_file_new());
    // A file that is missing or can't be parsed adds nothing and isn't reported.
    if (!g_key_file_load_from_file(file.get(), path.c_str(), G_KEY_FILE_NONE, nullptr))
        return;
    const List sections(g_key_file_get_groups(file.get(), nullptr));
    for (char **section = sections.get(); *section; ++section) {
        const List keys(g_key_file_get_keys(file.get(), *section, nullptr, nullptr));
        for (char **key = keys.get(); *key; ++key)
            entries[{*section, *key}] = takeText(g_key_file_get_value(file.get(), *section, *key, nullptr));
    }
}

const char *Profile::find(const Entries &entries, const std::string &section, const std::string &key)
{
    const auto entry = entries.find({section, key});
    return entry == entries.end() || entry->second.empty() ? nullptr : entry->second.c_str();
}

} // namespace velmo::web

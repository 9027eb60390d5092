#pragma once

#include "base/glib.h"

#include <map>

namespace velmo::web {

/// Where the engine's files lie, the user's preferences, and its few texts in the user's language.
/// Read once, when the engine starts.
class Profile {
public:
    Profile();

    /// Language files, plug-ins and the video backend.
    const std::string &resourceFolder() const { return m_resources; }
    /// What pages store; empty when they shall store nothing.
    const std::string &homeFolder() const { return m_home; }

    /// Null when it is missing or empty.
    const char *preference(const std::string &section, const std::string &key) const;
    /// Its code, such as "es".
    std::string language() const;
    /// English where the language has none.
    std::string text(const std::string &key) const;

private:
    /// By section and key.
    using Entries = std::map<std::pair<std::string, std::string>, std::string>;
    static void read(const std::string &path, Entries &entries);
    static const char *find(const Entries &entries, const std::string &section, const std::string &key);

    std::string m_resources;
    std::string m_home;
    Entries m_preferences;
    Entries m_language;
};

} // namespace velmo::web

#pragma once

/// The service's files: those that the build made, unless the box has one of the same name.

#include <json/value.h>

#include <string>
#include <vector>

namespace velmo::music {

/// Empty for a name that would lead out of the folders.
std::string pathOf(const std::string &name);
/// Empty when it can't be read.
std::string readFile(const std::string &path);
/// Whole or not at all, and for the owner's eyes only.
bool writeFile(const std::string &path, const std::string &content);

/// SHA-256, as bytes.
std::string digestOf(const std::string &text);
std::string hexOf(const std::string &bytes);

/// A JSON object that others may change at any time.
class WatchedFile {
public:
    explicit WatchedFile(std::string name) : m_name(std::move(name)) {}

    /// True when the content is new. A file that doesn't parse leaves the content as it was.
    bool refresh();
    /// As the box's own copy. Refuses to overwrite a file that didn't parse.
    bool save(const Json::Value &content);

    /// Null until it has been read.
    const Json::Value &content() const { return m_content; }

private:
    std::string stamp() const;

    const std::string m_name;
    std::string m_stamp;
    bool m_isBroken = false;
    Json::Value m_content;
};

// Members of an object; one that is missing or of another type reads as empty.
const Json::Value &member(const Json::Value &object, const char *key);
std::string text(const Json::Value &object, const char *key);
int number(const Json::Value &object, const char *key);
bool flag(const Json::Value &object, const char *key);
std::vector<std::string> texts(const Json::Value &object, const char *key);

} // namespace velmo::music

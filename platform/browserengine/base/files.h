#pragma once

/// Paths, addresses, and the files that come with the engine.

#include <string>

namespace velmo::web {

/// Empty when the file can't be read.
std::string readFile(const std::string &path);
/// Without links and dots; empty when there is no such file.
std::string realPath(const std::string &path);
/// The real path of the file that a file: address names; empty for all else.
std::string localFile(const std::string &url);
std::string folderOf(const std::string &path);
/// Nothing lies in an empty folder name.
bool liesIn(const std::string &path, const std::string &folder);

struct UrlParts {
    /// In small letters.
    std::string scheme;
    std::string host;
    /// The scheme's own where the address names none; 0 where that has none.
    int port = 0;

    bool isWeb() const { return scheme == "http" || scheme == "https"; }
};
UrlParts partsOf(const std::string &url);

/// The folder of the library that this code is linked into.
std::string libraryFolder();

/// One line to standard error, which is the host's.
void logLine(const std::string &text);

} // namespace velmo::web

/*
 * Wraps libc, GLib and the dynamic linker so that a failure shows as an empty text. localFile()
 * and libraryFolder() end in realPath(), while liesIn() compares mere text, so links and dots must
 * be resolved before it is asked.
 */
#include "base/files.h"

#include "base/glib.h"

#include <dlfcn.h>

#include <cstdio>

namespace velmo::web {

std::string readFile(const std::string &path)
{
    char *content = nullptr;
    // On failure the content stays null, which takeText() turns into an empty text.
    g_file_get_contents(path.c_str(), &content, nullptr, nullptr);
    return takeText(content);
}

std::string realPath(const std::string &path)
{
    return takeText(realpath(path.c_str(), nullptr));
}

std::string localFile(const std::string &url)
{
    const std::string bare = url.substr(0, url.find_first_of("?#"));
    return realPath(takeText(g_filename_from_uri(bare.c_str(), nullptr, nullptr)));
}

std::string folderOf(const std::string &path)
{
    return path.empty() ? path : takeText(g_path_get_dirname(path.c_str()));
}

bool liesIn(const std::string &path, const std::string &folder)
{
    // The added slash keeps /apps2/x out of /apps. The folder itself doesn't count as lying in it.
    return !folder.empty() && path.rfind(folder == "/" ? folder : folder + '/', 0) == 0;
}

UrlParts partsOf(const std::string &url)
{
    UrlParts parts;
    parts.scheme = takeText(g_uri_parse_scheme(url.c_str()));
    char *host = nullptr;
    g_uri_split_network(url.c_str(), GUriFlags(G_URI_FLAGS_PARSE_RELAXED | G_URI_FLAGS_ENCODED), nullptr,
                        &host, &parts.port, nullptr);
    parts.host = takeText(host);
    // GLib gives -1 where the address names no port.
    if (parts.port <= 0)
        parts.port = parts.scheme == "https" ? 443 : parts.scheme == "http" ? 80 : 0;
    return parts;
}

std::string libraryFolder()
{
    // Its address lies within this library, which is how dladdr() finds the library's path.
    static const char anchor = 0;
    Dl_info library = {};
    dladdr(&anchor, &library);
    return folderOf(realPath(orEmpty(library.dli_fname)));
}

void logLine(const std::string &text)
{
    std::fprintf(stderr, "browserengine: %s\n", text.c_str());
}

} // namespace velmo::web

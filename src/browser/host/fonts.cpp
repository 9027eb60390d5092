/*
 * Gives the engine its fonts in two steps that share no state. Host::createEngine first has the
 * folder scanned, which passes fitting files to gogi_add_font one by one, and then takes the
 * family names that go into op_create_opera.
 */
#include "fonts.h"

#include "log.h"

#include <dirent.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdlib>
#include <cstring>
#include <memory>

namespace velmo::browser {

namespace {

constexpr const char *fontExtensions[] = {".ttf", ".otf", ".ttc", ".ac3", ".a3a",
                                          ".a3b", ".a3c", ".a3d", ".stf", ".ccc"};

constexpr struct {
    const char *variable;
    GOGI_FontFamilies families;
} fontSets[] = {
    {"REDUCED_FONT_SET",
     {"DejaVu Serif", "DejaVu Sans", "DejaVu Sans", "DejaVu Sans", "DejaVu Sans Mono", "DejaVu Sans Mono"}},
    {"FREETYPE_FONT_SET",
     {"Bitstream Vera Serif", "Bitstream Vera Sans", "Bitstream Vera Sans", "Bitstream Vera Serif",
      "Bitstream Vera Sans Mono", "Bitstream Vera Serif"}},
};

bool isFontFile(const char *name)
{
    // Only the last dot counts, and case doesn't: "Sans.old.TTF" is taken, "sans.ttf.bak" is not.
    const char *dot = std::strrchr(name, '.');
    return dot && std::any_of(std::begin(fontExtensions), std::end(fontExtensions),
                              [dot](const char *extension) { return strcasecmp(dot, extension) == 0; });
}

} // namespace

void scanFonts(const std::string &folder)
{
    // An empty folder name already fails here, so folder.back() below has a character to read.
    const std::unique_ptr<DIR, int (*)(DIR *)> entries(opendir(folder.c_str()), closedir);
    if (!entries)
        FAIL_START(255, "Could not open the font directory %s: %s", folder.c_str(), std::strerror(errno));

    while (const dirent *entry = readdir(entries.get())) {
        if (!isFontFile(entry->d_name))
            continue;
        // The 2 stands for a slash and the closing null: "/fonts" and "a.ttf" need 6 + 5 + 2 = 13.
        // One path that is too long ends the scan, but fonts added before it stay.
        if (folder.size() + std::strlen(entry->d_name) + 2 > PATH_MAX) {
            LOG_ERROR("too long path when adding fonts");
            return;
        }
        const std::string path = folder + (folder.back() == '/' ? "" : "/") + entry->d_name;
        LOG_RESULT("adding font: %s", path.c_str());
        if (gogi_add_font(path.c_str()) != GOGI_OK)
            LOG_ERROR("no font in file or other error.");
    }
}

GOGI_FontFamilies defaultFontFamilies()
{
    // The value must be exactly "YES". With both variables set, the earlier entry wins.
    for (const auto &[variable, families] : fontSets) {
        if (const char *value = std::getenv(variable); value && std::strcmp(value, "YES") == 0)
            return families;
    }
    return {"Thorndale AMT", "Albany AMT", "Albany AMT", "Albany AMT", "Cumberland AMT", "Cumberland AMT"};
}

} // namespace velmo::browser

#pragma once

/// What the command line and the environment ask of either browser program.

#include <directfb.h>

#include <cstdio>
#include <optional>
#include <string>

namespace velmo::browser {

struct HostSettings {
    /// Empty for the home page.
    std::string start_url;
    /// -p: where the program takes commands.
    std::string controlPath;
    /// -c: where it sends reports.
    std::string peerPath;
    std::string userAgentSuffix;
    std::string userAgentExtension;
    std::string dragonfly_server;
    bool timeLoads = false;
    bool show_opera_window = true;

    /// Where a page doesn't take the arrow keys itself.
    bool arrowsMoveFocus = true;
    /// For how many pixels pages are made, whatever they say themselves.
    std::optional<int> pageWidth;
    std::optional<std::string> fb_size;
    /// Where these three are not positive, DirectFB chooses.
    int width = -1;
    int height = -1;
    DFBSurfacePixelFormat dfb_format = DSPF_UNKNOWN;
    std::optional<int> forced_opera_format;
};

/// Prints the banner, lets DirectFB take its own options, and reads those of the rest that `shortOptions`
/// names. For --help it prints the usage to `usageOutput` and throws StartFailure.
void parse_arguments(HostSettings &settings, int argc, char **argv, const char *shortOptions,
                     FILE *usageOutput);

/// Reads the screen's formats and size from the environment; throws StartFailure.
void applyScreenSettings(HostSettings &settings);
void applyMainWindowSetting(HostSettings &settings);

/// getenv, with two lines in the log.
const char *verbose_getenv(const char *name, const char *purpose);
/// Whether the variable has this value, in any letter case.
bool environmentSays(const char *name, const char *value, const char *purpose = "");

const char *gogiFormatName(int gogiFormat);

} // namespace velmo::browser

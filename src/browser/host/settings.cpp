/*
 * Fills HostSettings from the command line and the environment. parse_arguments has to run before
 * applyScreenSettings, because a size from --geometry takes the place of OPERA_FB_SIZE. All of it
 * must be done before the Screen is created, which reads size and formats from the settings.
 * Environment variables are read through verbose_getenv, so the log shows what each one held. Most
 * values that can't be understood leave a default in force, but an unknown OPERA_GOGI_FORMAT ends
 * the start-up.
 */
#include "settings.h"

#include "dfbcheck.h"
#include "log.h"

#include <browserengine/gogi.h>

#include <getopt.h>

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace velmo::browser {

namespace {

// Above the range of a character, so it can't clash with a short option.
constexpr int geometryOption = 256;

// Long options answer with the letter of their short form, so one switch serves both. The empty
// entry marks the end for getopt_long.
constexpr option longOptions[] = {
    {"url", required_argument, nullptr, 'u'},
    {"pipe", required_argument, nullptr, 'p'},
    {"timer", no_argument, nullptr, 't'},
    {"dragonfly", required_argument, nullptr, 'd'},
    {"geometry", required_argument, nullptr, geometryOption},
    {"help", no_argument, nullptr, 'h'},
    {},
};

constexpr std::pair<const char *, const char *> optionHelp[] = {
    {"-u URL, --url=URL", "Use URL as the start page for the integration example."},
    {"-p path, --pipe=path", "Use path for the location of the control pipe."},
    {"-t, --timer", "Measure the time for loading URLs."},
    {"-d <ip>:<port>, --dragonfly=<ip>:<port>", "Automatically connect to dragonfly server upon startup."},
    {"--geometry=<w>x<h>", "Force size on Opera."},
    {"-h, --help", "Print this help text."},
};

// Read in both directions: by name in lookUp, and by value in gogiFormatName.
constexpr std::pair<const char *, int> gogiFormats[] = {
    {"BGRA32", GOGI_BGRA32}, {"RGBA32", GOGI_RGBA32}, {"ABGR32", GOGI_ABGR32}, {"RGBA16", GOGI_RGBA16},
    {"ABGR16", GOGI_ABGR16}, {"RGB16", GOGI_RGB16},   {"BGR16", GOGI_BGR16},
};

constexpr std::pair<const char *, DFBSurfacePixelFormat> screenFormats[] = {
    {"ABGR32", DSPF_ARGB}, {"BGRA32", DSPF_ARGB}, {"BGR16", DSPF_RGB16}, {"ABGR16", DSPF_ARGB4444}};

// Ignores case, so "bgra32" finds "BGRA32". No match gives an empty optional, and the caller
// decides whether that is fatal.
template <typename Value, size_t size>
std::optional<Value> lookUp(const std::pair<const char *, Value> (&table)[size], const char *wanted)
{
    for (const auto &[name, value] : table) {
        if (strcasecmp(name, wanted) == 0)
            return value;
    }
    return std::nullopt;
}

void printBanner()
{
    const std::string rule(64, '=');
    for (const char *line : {rule.c_str(), "Welcome to the Opera for Devices SDK DirectFB reference example.",
                             "If you are having problems with this application, please read:",
                             "howto_run_demos.html in the doc/ folder in your package.",
                             "Good luck and have fun!", rule.c_str()})
        LOG_NOTE("%s", line);
}

void printUsage(FILE *output, const char *program)
{
    std::fprintf(output,
                 "Usage: %s [OPTIONS]\n\n    DirectFB integration example of the Opera for Devices SDK.\n\n"
                 "Options:\n\n",
                 basename(program));
    for (const auto &[form, description] : optionHelp)
        std::fprintf(output, "    %-40s%s\n", form, description);
}

/// Moves `text` past the number that it begins with.
std::optional<int> takeNumber(const char *&text)
{
    char *end = nullptr;
    const long number = std::strtol(text, &end, 10);
    // strtol leaves end at the start when it finds no digits. The exchange moves text on and
    // compares its old place with end: "1280x720" yields 1280 and leaves "x720", while "x720"
    // yields nothing and stays put.
    if (std::exchange(text, end) == end)
        return std::nullopt;
    // A long may be wider than an int, so the value is limited before the cast: "3000000000"
    // becomes 2147483647.
    return int(std::clamp<long>(number, INT_MIN, INT_MAX));
}

void readScreenSize(HostSettings &settings, const char *text)
{
    const char *rest = text;
    const std::optional<int> width = takeNumber(rest);
    if (!width || (*rest != 'x' && *rest != 'X')) {
        LOG_ERROR(R"(Error parsing screen size in OPERA_FB_SIZE, "%s" is not on the form "WIDTHxHEIGHT".)",
                  text);
    } else if (const std::optional<int> height = takeNumber(++rest)) {
        settings.width = *width;
        settings.height = *height;
    } else {
        LOG_ERROR(R"(Error parsing screen width in OPERA_FB_SIZE, "%s" is not a correct number.)", rest);
    }
}

} // namespace

void parse_arguments(HostSettings &settings, int argc, char **argv, const char *shortOptions,
                     FILE *usageOutput)
{
    printBanner();
    // DirectFB takes its own options out of argc and argv here. It has to come before getopt_long,
    // which would not know them.
    DFBCHECK(DirectFBInit(&argc, &argv));

    // The caller's shortOptions decides which letters are accepted; 'c', 's' and 'e' have no long
    // form. A repeated option overwrites the earlier one. An unknown one comes back as '?',
    // matches no case and is passed over.
    for (int option; (option = getopt_long(argc, argv, shortOptions, longOptions, nullptr)) != -1;) {
        // clang-format off
        switch (option) {
        case 'u': settings.start_url = optarg; break;
        case 'p': settings.controlPath = optarg; break;
        case 'c': settings.peerPath = optarg; break;
        case 't': settings.timeLoads = true; break;
        case 'd': settings.dragonfly_server = optarg; break;
        case 's': settings.userAgentSuffix = optarg; break;
        case 'e': settings.userAgentExtension = optarg; break;
        case geometryOption: settings.fb_size = optarg; break;
        // Asking for help ends the start-up like a failure, with exit status 1.
        case 'h': printUsage(usageOutput, argv[0]); throw StartFailure{1};
        }
        // clang-format on
    }
}

void applyScreenSettings(HostSettings &settings)
{
    if (const char *name = verbose_getenv("OPERA_GOGI_FORMAT", "get forced framebuffer color format")) {
        settings.forced_opera_format = lookUp(gogiFormats, name);
        if (!settings.forced_opera_format) {
            FAIL_START(1,
                       "Could not find any gogi format named '%s', please check the OPERA_GOGI_FORMAT "
                       "environment variable.",
                       name);
        }
    }

    settings.dfb_format = DSPF_ARGB;
    if (const char *name = verbose_getenv("OPERA_FB_FORMAT", "get recommended framebuffer color format")) {
        // DSPF_UNKNOWN makes the screen code leave the format out of its request, so DirectFB
        // picks one. An unset variable keeps DSPF_ARGB.
        settings.dfb_format = lookUp(screenFormats, name).value_or(DSPF_UNKNOWN);
        if (settings.dfb_format == DSPF_UNKNOWN)
            LOG_ERROR(R"(Unknown format "%s", will use mode chosen by DirectFB.)", name);
    }

    // With --geometry given, the variable is neither read nor logged. With neither, width and
    // height stay as they are.
    if (const char *size = settings.fb_size ? settings.fb_size->c_str()
                                            : verbose_getenv("OPERA_FB_SIZE", "get dimensions of screen"))
        readScreenSize(settings, size);
}

void applyMainWindowSetting(HostSettings &settings)
{
    // Both switches are on unless their variable says "NO", in upper or lower case; an unset
    // variable leaves them on.
    settings.show_opera_window =
        !environmentSays("OPERA_SHOW_OPERAWINDOW", "NO", "decide if we should show the opera main window");
    settings.arrowsMoveFocus =
        !environmentSays("OPERA_NAVIGATION", "NO", "decide if the arrow keys move the focus");
    if (const char *width = verbose_getenv("OPERA_PAGE_WIDTH", "get the width that pages are made for"))
        settings.pageWidth = takeNumber(width);
}

const char *verbose_getenv(const char *name, const char *purpose)
{
    const char *value = std::getenv(name);
    LOG_NOTE("getenv(%s) to %s", name, purpose);
    // An unset variable is replaced for the log, because %s must not be given a null pointer; the
    // caller still gets the null.
    LOG_NOTE("   got %s=%s", name, value ? value : "(null)");
    return value;
}

bool environmentSays(const char *name, const char *value, const char *purpose)
{
    const char *found = verbose_getenv(name, purpose);
    // An unset variable never matches, whatever the value asked for.
    return found && strcasecmp(found, value) == 0;
}

const char *gogiFormatName(int gogiFormat)
{
    for (const auto &[name, value] : gogiFormats) {
        if (value == gogiFormat)
            return name;
    }
    return "UNKNOWN";
}

} // namespace velmo::browser

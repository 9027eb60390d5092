#include "options.h"

#include <cstdio>
#include <cstdlib>
#include <string_view>

namespace velmo {

namespace {

const struct {
    std::string_view name;
    bool Options::*flag;
} Flags[] = {
    {"--help", &Options::help},       {"-h", &Options::help},         {"-unprotected", &Options::unprotected},
    {"-nod", &Options::foreground},   {"-now", &Options::noWatchdog}, {"-slow", &Options::slow},
    {"-nofe", &Options::noFrontends},
};

const struct {
    std::string_view name;
    int Options::*value;
    int highest;
    const char *complaint;
} Choices[] = {
    {"-res", &Options::resolution, 2,
     "Invalid resolution specified. Use 0 for 720p, 1 for 1080p or 2 for 480p. Ignoring.\n"},
    {"-3d", &Options::mode3d, 1,
     "Invalid 3D mode specified. Use 0 for side-by-side, 1 for over-under. Ignoring.\n"},
};

} // namespace

Options parseOptions(int argc, char **argv)
{
    Options options;
    for (int i = 1; i < argc && !options.help; ++i) {
        const std::string_view argument = argv[i];
        for (const auto &flag : Flags) {
            if (argument == flag.name)
                options.*flag.flag = true;
        }
        for (const auto &choice : Choices) {
            if (argument != choice.name || i + 1 == argc)
                continue;
            char *end = nullptr;
            const long value = std::strtol(argv[++i], &end, 10);
            const bool valid = end != argv[i] && value >= 0 && value <= choice.highest;
            options.*choice.value = valid ? int(value) : -1;
            if (!valid)
                std::fputs(choice.complaint, stderr);
        }
    }
    return options;
}

void printUsage()
{
    std::puts("usage: server [--help|-h] ...\n"
              "options:\n"
              "  --help|-h      print this help screen\n"
              "  -unprotected   run clients in unprotected mode\n"
              "  -nod           do not daemonize\n"
              "  -slow          init frontends in same thread\n"
              "  -nofe          do not init frontends, at all\n"
              "  -3d [0|1]      start in 3d mode: 0 = side-by-side, 1 = over/under\n"
              "  -res [0|1|2]   start resolution: 0 = 720p, 1 = 1080p, 2 = 480p\n"
              "  -now           do not enable hardware watchdog");
}

} // namespace velmo

#pragma once

namespace velmo {

/// What the command line of `server` asks for.
struct Options {
    bool help = false;
    bool unprotected = false;
    bool foreground = false;
    bool noWatchdog = false;
    /// Open the frontends in the main thread.
    bool slow = false;
    bool noFrontends = false;
    /// 0 720p, 1 1080p, 2 480p; -1 when not given.
    int resolution = -1;
    /// 0 side by side, 1 over-under; -1 when not given.
    int mode3d = -1;
};

/// Skips what it does not know; a value out of range is reported on standard error.
Options parseOptions(int argc, char **argv);
void printUsage();

} // namespace velmo

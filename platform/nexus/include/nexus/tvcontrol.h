#pragma once

/// Steers and watches the simulated television from outside, for tvctl and for tests. The box has no such
/// thing, so its programs never use this.

#include <cstdint>
#include <string>
#include <vector>

namespace velmo::nexus {

struct TvAnswer {
    bool ok = true;
    /// The result, or why there is none.
    std::string text = {};
};

/// One of the board's commands that `tvctl help` lists, such as "hdmi off".
TvAnswer tvCommand(const std::string &line);

struct TvPicture {
    int width = 0;
    int height = 0;
    /// 0xFFRRGGBB, row by row.
    std::vector<uint32_t> pixels;
};

/// What the television shows; empty when no board answers.
TvPicture tvScreenshot();

} // namespace velmo::nexus

#pragma once

/// The services of the board's own parts, and the records that they exchange.

#include <nexus/inputrouter.h>
#include <nexus/surfaceclient.h>

namespace velmo::nexus {

/// A plane of the compositor; the index is its id.
namespace surfaces {

constexpr char service[] = "surfaces";

constexpr bool isValidSize(unsigned width, unsigned height)
{
    return width > 0 && width <= 4096 && height > 0 && height <= 4096;
}

struct SetWishes {
    static constexpr uint32_t tag = 1;
    uint8_t displayed;
    uint8_t frameStarted;
    uint8_t drawsOneEye;
};

/// Carries the surface's memory, all of which is shown.
struct SetSurface {
    static constexpr uint32_t tag = 2;
    unsigned width;
    unsigned height;
};

struct Update {
    static constexpr uint32_t tag = 3;
    static constexpr size_t maxRects = 64;
    /// The unused ones are empty.
    NEXUS_Rect rects[maxRects];
};

struct Clear {
    static constexpr uint32_t tag = 4;
};

/// The reply to SetSurface and Update, once the pixels have been copied.
struct Taken {
    static constexpr uint32_t tag = 5;
};

struct Notice {
    static constexpr uint32_t tag = 6;
    NEXUS_SurfaceClientStatus status;
    bool displayed;
    bool frameStarted;
};

} // namespace surfaces

/// A client of the input router; the index is its id.
namespace input {

constexpr char service[] = "input";

struct Notice {
    static constexpr uint32_t tag = 1;
    NEXUS_InputRouterCode code;
};

} // namespace input

/// The micro-controller; the index is the I2C channel, or the type and pin of the GPIO line.
namespace micro {

constexpr char i2cService[] = "i2c";
constexpr char gpioService[] = "gpio";

struct SetBootState {
    static constexpr uint32_t tag = 1;
    int state;
};

struct ClearNextBootState {
    static constexpr uint32_t tag = 2;
};

struct GetNextBootState {
    static constexpr uint32_t tag = 3;
};

/// The reply to all three.
struct NextBootState {
    static constexpr uint32_t tag = 4;
    uint8_t value;
};

struct Interrupt {
    static constexpr uint32_t tag = 5;
    int level;
};

} // namespace micro

/// tvctl.
namespace console {

constexpr char service[] = "console";

/// The tags of texts: a command, and its two kinds of answer.
enum Text : uint32_t { Command = 1, Success, Failure };

} // namespace console

/// The television's picture.
namespace screenshots {

constexpr char service[] = "screenshots";

struct Take {
    static constexpr uint32_t tag = 1;
};

/// Carries the pixels.
struct Picture {
    static constexpr uint32_t tag = 2;
    int width;
    int height;
};

} // namespace screenshots

} // namespace velmo::nexus

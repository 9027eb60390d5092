#pragma once

#include <cstdint>

namespace velmo::browser {

/// The variable in which the host names its control FIFO to the controller plug-in.
constexpr char controllerVariable[] = "OPERA_CONTROLLER";

/// One command in that FIFO; small enough to be written and read in one piece.
struct ControlRecord {
    enum Opcode : int32_t { Back, Forward, Stop, Reload, OpenUrl, Exit };

    int32_t opcode = Back;
    char url[256] = {};
};

static_assert(sizeof(ControlRecord) == 260);

} // namespace velmo::browser

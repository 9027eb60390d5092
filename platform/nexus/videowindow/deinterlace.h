#pragma once

#include "avhost/protocol.h"

namespace velmo::nexus {

/// Makes a whole frame of one field of an interlaced one: what stands still keeps the other field's lines
/// and so its sharpness, what moves is filled in from the lines around. `whole` has the frame's size; unless
/// the frame `before` has it too, everything counts as moving.
void deinterlace(const Yuv &frame, Field field, const Yuv &before, const Yuv &whole);

} // namespace velmo::nexus

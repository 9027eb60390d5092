#pragma once

#include "video/picture.h"

namespace velmo::nexus {

/// Makes a whole frame of one field of an interlaced picture: what stands still keeps the other field's
/// lines and so its sharpness, what moves is filled in from the lines around. `whole` has the same size.
void deinterlace(const Picture &picture, AVFrame &whole);

} // namespace velmo::nexus

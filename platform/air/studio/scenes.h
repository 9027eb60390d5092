#pragma once

#include "stage.h"

namespace velmo::studio {

struct Scene {
    /// What stands still, painted once.
    void (*set)(Stage &);
    /// What moves in front of it.
    void (*action)(Stage &);
};

// outdoors.cpp
extern const Scene balloons, campfire, city, railway, reef, regatta;
// graphics.cpp
extern const Scene globe, orbits, pitch, record, weather;

} // namespace velmo::studio

#include <nexus/graphics2d.h>

struct NEXUS_Graphics2D {};

NEXUS_Graphics2DHandle NEXUS_Graphics2D_Open(unsigned index, const NEXUS_Graphics2DOpenSettings *)
{
    static NEXUS_Graphics2D engine;
    return index == 0 ? &engine : nullptr;
}

/*
 * Derives from the registers what the picture consists of. Positions are worked out for hidden
 * clients too, while the stack takes just the visible ones, sorted from the bottom. Comparing two
 * scenes then tells whether the whole display must be drawn again.
 */
#include "graphics/scene.h"

#include "board/registers.h"

#include <tuple>

namespace velmo::nexus {

namespace {

Rect positionOn(const Rect &display, const NEXUS_SurfaceCompositorClientSettings &client)
{
    const auto &frame = client.virtualDisplay;
    // Without a virtual size there is nothing to divide by, so the client fills the display.
    if (!frame.width || !frame.height)
        return display;
    const auto across = [&](int x) { return int(int64_t(x) * display.width / frame.width); };
    const auto down = [&](int y) { return int(int64_t(y) * display.height / frame.height); };
    const Rect rect = Rect::from(client.position);
    // Edges are scaled, not sizes, so neighbours still meet after rounding: from 1280 to 1920, the
    // edges 1 and 2 become 1 and 3.
    return Rect::between(across(rect.x), down(rect.y), across(rect.right()), down(rect.bottom()));
}

} // namespace

Scene Scene::from(const Registers &registers)
{
    Scene scene;
    scene.display = registers.displayArea();
    scene.orientation = registers.orientation();
    const bool lit = registers.pictureArrives();
    scene.showsVideo = lit && registers.window.open && registers.window.settings.visible;

    const bool graphics = lit && registers.showsGraphics();
    const auto &clients = registers.compositor.clients;
    if (graphics)
        scene.background = registers.compositor.settings.display[0].framebuffer.backgroundColor;
    for (const auto &[id, client] : clients) {
        scene.positions[id] = positionOn(scene.display, client);
        if (graphics && client.visible)
            scene.stack.push_back(id);
    }
    std::sort(scene.stack.begin(), scene.stack.end(), [&](unsigned a, unsigned b) {
        // The swapped ids settle equal zorder: 5 sorts before 3, so the lower id lies on top.
        return std::tie(clients.at(a).zorder, b) < std::tie(clients.at(b).zorder, a);
    });
    return scene;
}

bool Scene::looksLike(const Scene &other) const
{
    // Orientation and positions are left out, as Plane::place() damages the display itself when
    // they change.
    return std::tie(display, showsVideo, background, stack) ==
           std::tie(other.display, other.showsVideo, other.background, other.stack);
}

} // namespace velmo::nexus

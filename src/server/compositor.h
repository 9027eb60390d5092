#pragma once

/// The surface compositor with its two planes: client 0, the interface, above client 1, the browser.
/// Between `createCompositor` and `destroyCompositor`, every call needs the DisplayLock.

#include <nexus/types.h>

namespace velmo {

void createCompositor(NEXUS_VideoFormat format);
void destroyCompositor();

bool isCompositorRunning();
/// Waits up to 5 seconds; true when the compositor has stopped. A failure is logged at this level.
bool stopCompositor(const char *caller, int logLevel);
bool startCompositor();

void resizeFramebuffer(NEXUS_VideoFormat format);
void setCompositorOrientation(NEXUS_VideoOrientation orientation);
/// Has `client` ask for the display's state anew and rescale its interface.
void tellClient();
/// Fits both planes to the display, and tells `client`.
void layOutPlanes(NEXUS_VideoFormat format);
/// Shows a red screen in place of the planes, or the planes again.
void muteGraphics(bool mute);

} // namespace velmo

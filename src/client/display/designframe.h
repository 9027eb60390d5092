#pragma once

#include <QSize>

namespace velmo {

/// The interface and the video window are laid out for this size, whatever the display's resolution.
constexpr QSize designFrame(1920, 1080);
/// The size of the interface when it does not fill the screen.
constexpr QSize windowedSize(1280, 720);

} // namespace velmo

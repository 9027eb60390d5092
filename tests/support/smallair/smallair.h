#pragma once

/// A small air for tests of live TV, whose channels each show one colour and play one tone.

#include <media.h>
#include <onair.h>

#include <QColor>

namespace velmo::test::smallair {

struct Channel {
    const char *id;
    const char *name;
    int mhz;
    int program;
    /// As ffmpeg and QColor call it.
    const char *colour;
    int tone;
    /// Of its one programme, which never ends.
    const char *rating;
};

/// Two stations, which use the same PIDs and programme numbers.
constexpr Channel red{"7.1", "RED", 177, 1, "red", 440, "TV-G"};
constexpr Channel green{"7.2", "GREEN", 177, 2, "lime", 660, "TV-G"};
constexpr Channel blue{"14.1", "BLUE", 473, 1, "blue", 1100, "TV-MA"};
constexpr Channel yellow{"14.2", "YELLOW", 473, 2, "yellow", 1320, "TV-PG"};
inline const std::vector<Channel> all{red, green, blue, yellow};
/// The second track of `red`, and the only one that is not English.
constexpr int spanishTone = 880;

/// Puts these channels, and no others, on the air.
void broadcast(const std::vector<Channel> &channels = all);
/// Writes the device settings of a box that has found them all with its antenna.
void storeChannels(const QVariantMap &moreSettings = {});

/// Until the channel's picture is at this point of the 1920 x 1080 frame, and its sound is heard.
[[nodiscard]] testing::AssertionResult plays(const Channel &channel, QPoint where = {1500, 300});

} // namespace velmo::test::smallair

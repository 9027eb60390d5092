#pragma once

#include "deck.h"
#include "television.h"

#include <rig/host.h>

namespace velmo::test {

/// A board at 720p in this process, and a deck on it.
struct AvTest : testing::Test {
    struct HostWithDecoders : Host {
        HostWithDecoders() { offerDecoders(window); }
    };

    /// Plays one of the test films and holds it at this time.
    void standAt(const QString &film, int time)
    {
        ASSERT_TRUE(deck.play(film.startsWith('/') ? film : media::path(film)));
        deck.pause();
        deck.seek(time);
        ASSERT_GE(deck.waitForPts(), 0);
    }

    HostWithDecoders host;
    Deck deck;
};

/// Names a case after its file: "h264_aac_mp4".
template <class Case>
std::string nameOfFile(const testing::TestParamInfo<Case> &info)
{
    std::string name = info.param;
    std::replace_if(
        name.begin(), name.end(), [](char c) { return !std::isalnum(c); }, '_');
    return name;
}

} // namespace velmo::test

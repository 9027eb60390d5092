#pragma once

#include "../playertest.h"

#include <streamserver.h>

namespace velmo::test {

/// The application's player, and a server for it.
class StreamTest : public PlayerTest {
protected:
    static QByteArray film(const QString &name) { return readFile(media::path(name)); }

    /// Why the address doesn't open.
    MediaError::Cause refusal(const QString &url)
    {
        player.openMedia(QUrl(url));
        EXPECT_THAT(heardUntil("FormatError").toStdString(),
                    testing::EndsWith("LoadingMedia NoMedia FormatError"));
        return player.errorCause();
    }

    /// While paused, the picture of that very time comes, and the position agrees.
    testing::AssertionResult seeksTo(int time)
    {
        player.pause();
        player.setPosition(time);
        const testing::AssertionResult shown = media::waitForTime(time - 200, time + 200);
        EXPECT_TRUE(seekEnds());
        runFor(150ms);
        EXPECT_NEAR(player.position(), time, 250);
        return shown;
    }

    /// Without an error before.
    bool ends()
    {
        const QString heard = heardUntil("EndOfMedia");
        return heard.endsWith("EndOfMedia") && !heard.contains("Error");
    }

    StreamServer web;
};

} // namespace velmo::test

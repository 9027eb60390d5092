/*
 * Drives one player from two threads at once with random calls and then checks that it still
 * works. stress() runs act() in both, with neighbouring seeds; when both are done, a film must
 * play with sound and, after stop(), no video decoder may stay in use. The test's own thread waits
 * with runFor(), the other just sleeps.
 */
#pragma once

#include "playertest.h"

#include <QRandomGenerator>

#include <atomic>
#include <thread>

namespace velmo::test {

class PlayerStress : public PlayerTest {
protected:
    PlayerStress()
    {
        for (const char *file : {"mpeg2-ac3.ts", "h264-aac.mp4", "h264-flac.mkv", "h264-mp3.avi", "song.mp3",
                                 "short.mp4", "missing.ts"})
            urls << media::path(file);
    }

    /// Two threads open, steer and stop at random moments, that many times each. Then a film must play.
    void stress(int rounds)
    {
        // The trace names the seed with a failure, so that the same choices can be made again; how
        // the threads interleave still differs.
        const quint32 seed = QRandomGenerator::global()->generate();
        SCOPED_TRACE(testing::Message() << "seed " << seed);
        std::atomic<bool> done{false};
        std::thread other([&] {
            act(rounds, seed + 1, [](std::chrono::milliseconds time) { std::this_thread::sleep_for(time); });
            done = true;
        });
        act(rounds, seed, runFor);
        // The wait reports a hang after ten minutes; join() has no limit of its own.
        EXPECT_TRUE(waitUntil([&] { return done.load(); }, 10min));
        other.join();

        ASSERT_TRUE(open("h264-aac.mp4", true, 5000));
        EXPECT_TRUE(media::waitForTime(5200, 12000));
        EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
        player.stop();
        EXPECT_TRUE(tv::waitForState("acquired.videoDecoders", 0));
    }

    QStringList urls;

private:
    void act(int rounds, quint32 seed, void (*wait)(std::chrono::milliseconds))
    {
        // Each thread has its own generator, as sharing one would be a data race.
        QRandomGenerator random(seed);
        const auto coin = [&] { return random.bounded(2) == 1; };
        const auto pause = [&] { wait(std::chrono::milliseconds(coin() ? random.bounded(120) : 0)); };
        // With no audio tracks the last action asks for position -1.
        const std::function<void()> actions[] = {
            [&] { player.setPosition(random.bounded(13000)); },
            [&] { player.setPosition(random.bounded(1000)); },
            [&] { coin() ? player.pause() : player.play(); },
            [&] { coin() ? player.stopPlayback() : player.resumePlayback(); },
            [&] { player.mute(coin()); },
            [&] { player.setAudioTrackByPos(player.audioTracksList().size() - 1); },
        };

        for (int round = 0; round < rounds; ++round) {
            MediaItem item;
            item.setUrl(QUrl(urls.at(random.bounded(urls.size()))));
            item.setZuvadAR(coin());
            item.setSyncMode(random.bounded(4) == 0);
            item.setAutoPlay(coin());
            player.stop();
            player.openMedia(item);
            // Zero to four actions, so a round may stop a film soon after opening it.
            for (int count = random.bounded(5); count > 0; --count) {
                pause();
                actions[random.bounded(int(std::size(actions)))]();
            }
            pause();
        }
    }
};

} // namespace velmo::test

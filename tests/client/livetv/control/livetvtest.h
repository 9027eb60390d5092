#pragma once

#include "livetv/livetv.h"
#include "livetv/tuner/tvtuner.h"
#include "settings/devicesettings.h"
#include "settings/localsettings.h"
#include "video/mediaplayermanager.h"

#include <clienttest.h>
#include <smallair.h>
#include <support/logcapture.h>
#include <television.h>

#include <QSignalSpy>

namespace velmo::test {

/// The real controller, tuners and player of a box that has found the small air's channels.
class LiveTVTest : public testing::Test {
protected:
    LiveTVTest()
    {
        smallair::broadcast();
        smallair::storeChannels();
    }

    static LiveTV &tv() { return *client().liveTV(); }
    static MediaPlayerManager &player() { return *client().mediaPlayerManager(); }
    static DeviceSettings &settings() { return *client().deviceSettings(); }

    /// Loads the device settings, as the interface does at the start.
    static void switchOn() { settings().loadFromLocalFile(); }

    [[nodiscard]] bool logs(const QString &text)
    {
        return waitUntil([&] { return log.contains(text); });
    }

    [[nodiscard]] static bool isOn(int tuner, const QString &channel)
    {
        return waitUntil([&] { return tv().getVirtualChannel(tuner) == channel; });
    }

    Server server;
    LogCapture log;
};

} // namespace velmo::test

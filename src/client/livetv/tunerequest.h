#pragma once

#include <QString>

namespace velmo {

/// One wish that a tuner go to a channel.
struct TuneRequest {
    QString virtualChannelId;
    int tunerId = 0;
    /// The channel is to be shown: this tuner becomes the playing one, and the player opens live TV.
    bool play = false;
    /// It is not shown in place of what else plays or loads when its turn comes.
    bool yields = false;
    /// It comes from the server or from a recording, not from the viewer.
    bool external = false;
    /// When false, taking this request discards those that have waited longer.
    bool keepQueue = true;
    /// In Hz; with 0 it is looked up by the channel.
    quint32 frequency = 0;
    /// A recording that has begun depends on it, so no other request discards it.
    bool forRecording = false;
};

} // namespace velmo

#pragma once

#include <QString>

namespace velmo {

/// One recording that the maker's server has asked for.
struct RecordRequest {
    /// The states that a tuner reports of it.
    enum State { AboutToStart, Started, Ended };

    /// Empty for no request.
    QString recordId;
    QString virtualChannelId;
    int tunerId = 0;
    /// In seconds since 1970, UTC.
    uint start = 0;
    uint end = 0;
    bool pendingAnnounced = false;
    bool startAnnounced = false;
};

} // namespace velmo

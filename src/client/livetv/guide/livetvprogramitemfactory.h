#pragma once

#include "livetvprogramitem.h"
#include "recordings/recordingitem.h"

namespace velmo {

/// Keeps one shared item for each programme, so that a recording's marks reach every model that shows it.
/// A programme is known by its id, channel and start together. Items that have ended are dropped once nobody
/// holds them. Any thread may ask; marks are set on the GUI thread.
class LiveTvProgramItemFactory {
public:
    /// Never null.
    static LiveTvProgramItemPtr get(const LiveTvProgramInfo &info);
    /// Null unless the programme has an item already.
    static LiveTvProgramItemPtr find(const LiveTvProgramInfo &info);
    /// The first of the items with this id, or null.
    static LiveTvProgramItemPtr get(const QString &programDbId);
    /// Forgets the items and the recordings.
    static void clear();

    /// A recording marks the programme of its channel that starts in the very same second.
    static void setRecordingInfo(const QList<RecordingItem *> &recordings);
    /// Marks every item anew.
    static void setRecordingInfo();
    /// Null when there is none.
    static QSharedPointer<RecordingItem> recordingByChannelStart(const QString &channelId, qint64 start);
};

} // namespace velmo

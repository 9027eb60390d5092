#pragma once

#include <QString>
#include <QVector>

namespace velmo {

/// One programme as a plain record. The guide database fills the first group; the rest is for its readers.
struct LiveTvProgramInfo {
    /// The event's number followed by the channel id. Not unique: event 1 on 23.1 and 12 on 3.1 share one.
    QString programDbId;
    QString channelId;
    /// In seconds since 1970 UTC.
    qint64 startTime = 0, endTime = 0;
    QString title, synopsis, ratingTv;

    QString channelVirtualId, channelName, channelLogo;
    QString programId, showId, mediaType, ratingMpaa;
    QString episodeTitle, episode, season;
    /// "yyyy-MM-dd" or "yyyy".
    QString originalDate;
    bool isNew = false;
    QString verticalThumbPath, horizontalThumbPath;
};

using LiveTvProgramInfos = QVector<LiveTvProgramInfo>;

} // namespace velmo

#pragma once

#include "mediaenums.h"

#include <QString>
#include <QVector>

namespace velmo {

/// One elementary stream of the open media. A value, so that a list of tracks stays valid on any thread
/// while the input rebuilds its own.
struct MediaTrackInfo {
    static constexpr int NoTrack = -1;

    int id = NoTrack; ///< In a transport stream, the PID.
    int program = -1;
    int codec = 0; ///< A NEXUS_VideoCodec or NEXUS_AudioCodec, by type.
    QString lang;  ///< As the stream declares it.
    MediaTrackType::Type type = MediaTrackType::TRACK_TYPE_OTHER;

    bool operator==(const MediaTrackInfo &other) const
    {
        return id == other.id && codec == other.codec && lang == other.lang && type == other.type;
    }
};

/// In ascending id.
using MediaTracks = QVector<MediaTrackInfo>;

inline MediaTracks tracksOfType(const MediaTracks &tracks, MediaTrackType::Type type)
{
    MediaTracks found;
    for (const MediaTrackInfo &track : tracks) {
        if (track.type == type)
            found.append(track);
    }
    return found;
}

/// -1 when no track has this id.
inline int indexOfTrack(const MediaTracks &tracks, int id)
{
    for (int index = 0; index < tracks.size(); ++index) {
        if (tracks[index].id == id)
            return index;
    }
    return -1;
}

} // namespace velmo

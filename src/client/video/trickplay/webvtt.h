#pragma once

#include <QStringList>
#include <QVector>

#include <optional>

class QIODevice;

namespace velmo {

/// One cue of a thumbnail track: a stretch of a recording and the picture for it.
struct CueUnit {
    QString startText; ///< As written, without ".000".
    uint startMs = 0;
    QString endText;
    uint endMs = 0;
    QStringList payload;
    QString imageUrl;
};

/// The cues of a WebVTT thumbnail track; nothing when the text is no such track. Only a bare "WEBVTT"
/// header and the times "hh:mm:ss.zzz" and "mm:ss.zzz" are understood; a cue with others has zero times.
std::optional<QVector<CueUnit>> parseWebvtt(QIODevice &file);

} // namespace velmo

/*
 * Wraps a programme's record in a QObject that can be read in two ways: by property from QML, and
 * by role through data() from a model. Properties from the record are CONSTANT, so refilling an
 * item tells no binding; the recording's state has a signal. The factory fills and marks the
 * shared items, and copies take their state over by assignment.
 */
#pragma once

#include "livetvprograminfo.h"

#include <QDateTime>
#include <QSharedPointer>

namespace velmo {

/// One programme as QML sees it, with the marks of its recording. The models share the items of the
/// LiveTvProgramItemFactory and hand out copies. Lives on the GUI thread.
class LiveTvProgramItem : public QObject {
    Q_OBJECT
    // clang-format off
    Q_PROPERTY(QString programDbId MEMBER (m.info.programDbId) CONSTANT)
    Q_PROPERTY(QDateTime startTime READ startTime CONSTANT)
    Q_PROPERTY(QDateTime endTime READ endTime CONSTANT)
    Q_PROPERTY(QDateTime fullStartTime READ fullStartTime CONSTANT)
    Q_PROPERTY(QDateTime fullEndTime READ fullEndTime CONSTANT)
    Q_PROPERTY(qint64 startTimeEpoch MEMBER (m.info.startTime) CONSTANT)
    Q_PROPERTY(qint64 endTimeEpoch MEMBER (m.info.endTime) CONSTANT)
    Q_PROPERTY(QString startTimeString READ startTimeString CONSTANT)
    Q_PROPERTY(QString startTimeSuffixString READ startTimeSuffixString CONSTANT)
    Q_PROPERTY(QString channelName MEMBER (m.info.channelName) CONSTANT)
    Q_PROPERTY(QString channelLogo MEMBER (m.info.channelLogo) CONSTANT)
    Q_PROPERTY(QString channelId MEMBER (m.info.channelId) CONSTANT)
    Q_PROPERTY(QString channelVirtualId MEMBER (m.info.channelVirtualId) CONSTANT)
    Q_PROPERTY(QString showId MEMBER (m.info.showId) CONSTANT)
    Q_PROPERTY(QString title MEMBER (m.info.title) CONSTANT)
    Q_PROPERTY(QString synopsis MEMBER (m.info.synopsis) CONSTANT)
    Q_PROPERTY(QString ratingTv MEMBER (m.info.ratingTv) CONSTANT)
    Q_PROPERTY(QString ratingMpaa MEMBER (m.info.ratingMpaa) CONSTANT)
    Q_PROPERTY(int season READ season CONSTANT)
    Q_PROPERTY(int episode READ episode CONSTANT)
    Q_PROPERTY(QString episodeTitle MEMBER (m.info.episodeTitle) CONSTANT)
    Q_PROPERTY(QDateTime originalDate READ originalDate CONSTANT)
    Q_PROPERTY(MediaTypes mediaType READ mediaType CONSTANT)
    Q_PROPERTY(bool isNew MEMBER (m.info.isNew) CONSTANT)
    Q_PROPERTY(QString horizontalThumbPath MEMBER (m.info.horizontalThumbPath) CONSTANT)
    Q_PROPERTY(QString verticalThumbPath MEMBER (m.info.verticalThumbPath) CONSTANT)
    Q_PROPERTY(QString programId MEMBER (m.info.programId) CONSTANT)
    Q_PROPERTY(bool isOnNow READ isOnNow CONSTANT)
    Q_PROPERTY(QString recordingId MEMBER (m.recordingId) CONSTANT)
    Q_PROPERTY(int recordingStatus READ recordingStatus NOTIFY recordingChanged)
    Q_PROPERTY(bool isRecording READ isRecording NOTIFY recordingChanged)
    Q_PROPERTY(bool isRecordingWarning READ isRecordingWarning NOTIFY recordingChanged)
    Q_PROPERTY(QString epgString READ epgString CONSTANT)
    // clang-format on

public:
    // mediaType() makes these from the record's text and falls back to Series.
    enum MediaTypes { Feature_Film, Sports_Event, Series, Other };
    Q_ENUM(MediaTypes)

    // clang-format off
    enum ProgramRoles {
        // The roles count up from the first, so StartTime is 234; one added in the middle moves
        // those behind it.
        ProgramDbId = 233, StartTime, EndTime, LocalStartTime, LocalEndTime, StartTimeEpoch, StartTimeString,
        StartTimeSuffixString, ChannelName, ChannelLogo, ChannelId, ChannelVirtualId, IsNew, MediaId, Title,
        Synopsis, RatingTv, RatingMpaa, Season, Episode, EpisodeTitle, OriginalDate, Thumbnails, MediaType,
        // Within the class the name RecordingStatus means this role, so the source file reaches
        // velmo::RecordingStatus through an alias.
        HorizontalThumbPath, VerticalThumbPath, ProgramId, IsRecording, IsRecordingWarning, RecordingStatus,
        RecordingId, EpgString,
    };
    // clang-format on
    Q_ENUM(ProgramRoles)

    explicit LiveTvProgramItem(QObject *parent = nullptr);
    explicit LiveTvProgramItem(const LiveTvProgramInfo &info, QObject *parent = nullptr);
    // QObject cannot be copied, so this makes a new object with the same parent and then assigns.
    // Connections stay with the original.
    LiveTvProgramItem(const LiveTvProgramItem &other);
    LiveTvProgramItem &operator=(const LiveTvProgramItem &other);

    /// Also settles whether the start is told in 12 or 24 hours. The recording's marks stay.
    void fromLiveTvProgramInfo(const LiveTvProgramInfo &info);
    // Refers into the item: the content changes when the item is filled again, and is gone with
    // the item.
    const LiveTvProgramInfo &info() const { return m.info; }
    /// Lets a copy catch up with the shared item, without a signal.
    Q_INVOKABLE void refresh();

    // Static, so that a model without any rows can answer too.
    static QHash<int, QByteArray> roleNames();
    QVariant data(int role) const;

    // The cast keeps the range of 32 bits, 0 to 4294967295, which reaches into the year 2106;
    // startTimeEpoch gives the number as stored.
    QDateTime startTime() const { return QDateTime::fromSecsSinceEpoch(quint32(m.info.startTime), Qt::UTC); }
    QDateTime endTime() const { return QDateTime::fromSecsSinceEpoch(quint32(m.info.endTime), Qt::UTC); }
    // In the system's time zone; the texts of the start are made from this one.
    QDateTime fullStartTime() const { return startTime().toLocalTime(); }
    QDateTime fullEndTime() const { return endTime().toLocalTime(); }
    // Emits nothing. The factory uses it to keep the later of two ends.
    void setEndTime(qint64 seconds) { m.info.endTime = seconds; }
    /// "21:05" with no suffix, or "9:05" with the suffix "PM".
    QString startTimeString() const;
    QString startTimeSuffixString() const;
    /// The start and the title as rich text.
    QString epgString() const;
    // Asks the clock at each call; no signal tells when the answer turns.
    bool isOnNow() const;

    // 0 when the text is empty or no plain number.
    int season() const { return m.info.season.toInt(); }
    int episode() const { return m.info.episode.toInt(); }
    QDateTime originalDate() const;
    MediaTypes mediaType() const;

    // Emits nothing itself. The factory sets it before the status, so a slot called for the new
    // status finds the new id.
    void setRecordingId(const QString &id) { m.recordingId = id; }
    /// A RecordingStatus::Status.
    int recordingStatus() const { return m.recordingStatus; }
    void setRecordingStatus(int status);
    // In seconds since 1970 UTC, as isRecording() compares it with the clock.
    void setRecordingEndTime(qint64 seconds);
    bool isRecording() const;
    bool isRecordingWarning() const;

signals:
    // The id may belong to programmes of several channels, so a receiver that must know the item
    // should go by the sender.
    void recordingChanged(const QString &programDbId);

private:
    // Copying assigns this struct as a whole, so a field added here is copied too, and one added
    // outside is not.
    struct {
        LiveTvProgramInfo info;
        // Set when a record is filled in; until then the start is told in 12 hours.
        bool time24 = false;
        QString recordingId;
        int recordingStatus = 0;
        qint64 recordingEndTime = 0;
    } m;
};

using LiveTvProgramItemPtr = QSharedPointer<LiveTvProgramItem>;

} // namespace velmo

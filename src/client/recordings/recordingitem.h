#pragma once

#include "recordingstatus.h"
#include "thumbnails.h"

#include <QDateTime>
#include <QUrl>

namespace velmo {

/// One recording in the cloud: past, running or planned. An object for QML that is copied like a value
/// everywhere else. Lives on the GUI thread.
class RecordingItem : public QObject {
    Q_OBJECT
    // clang-format off
    Q_PROPERTY(QString recordingId MEMBER (m.recordingId) CONSTANT)
    Q_PROPERTY(int duration MEMBER (m.duration) CONSTANT)
    Q_PROPERTY(int actualDuration MEMBER (m.actualDuration) CONSTANT)
    Q_PROPERTY(int watchedDuration READ watchedDuration NOTIFY recordingChanged)
    Q_PROPERTY(bool isWatched READ isWatched WRITE setIsWatched NOTIFY recordingChanged)
    Q_PROPERTY(QDateTime startTime READ startTime CONSTANT)
    Q_PROPERTY(QDateTime endTime READ endTime CONSTANT)
    Q_PROPERTY(qint64 startTimeEpoch MEMBER (m.startTimeEpoch) CONSTANT)
    Q_PROPERTY(qint64 endTimeEpoch MEMBER (m.endTimeEpoch) CONSTANT)
    Q_PROPERTY(bool isOnNow READ isOnNow NOTIFY recordingChanged)
    Q_PROPERTY(bool isCurrentlyRecording READ isCurrentlyRecording NOTIFY recordingChanged)
    Q_PROPERTY(bool isCurrentlyProcessing READ isCurrentlyProcessing NOTIFY recordingChanged)
    Q_PROPERTY(velmo::RecordingStatus::Status recordingStatus READ recordingStatus NOTIFY recordingChanged)
    Q_PROPERTY(QString channelId MEMBER (m.channelId) CONSTANT)
    Q_PROPERTY(QString channelMajorName MEMBER (m.channelMajorName) CONSTANT)
    Q_PROPERTY(QString programId MEMBER (m.programId) CONSTANT)
    Q_PROPERTY(QString showId MEMBER (m.showId) CONSTANT)
    Q_PROPERTY(QString title MEMBER (m.title) CONSTANT)
    Q_PROPERTY(QString synopsis MEMBER (m.synopsis) CONSTANT)
    Q_PROPERTY(int season MEMBER (m.season) CONSTANT)
    Q_PROPERTY(int episode MEMBER (m.episode) CONSTANT)
    Q_PROPERTY(QString episodeTitle MEMBER (m.episodeTitle) CONSTANT)
    Q_PROPERTY(QString rating MEMBER (m.rating) CONSTANT)
    Q_PROPERTY(QString horizontalThumbPath MEMBER (m.thumbs.horizontal) CONSTANT)
    Q_PROPERTY(QString verticalThumbPath MEMBER (m.thumbs.vertical) CONSTANT)
    Q_PROPERTY(QString inConflictWith MEMBER (m.inConflictWith) CONSTANT)
    Q_PROPERTY(QUrl trickplayUrl MEMBER (m.trickplayUrl) CONSTANT)
    // clang-format on

public:
    enum CategoryTypes { CategoryMovie, CategorySport, CategoryTVShow, CategoryOther };

    struct Fields {
        /// Empty when the server's record could not be read whole.
        QString recordingId;
        /// In seconds: as planned, as recorded, and as far as the viewer has come.
        int duration = 0, actualDuration = 0, watchedDuration = 0;
        qint64 startTimeEpoch = 0, endTimeEpoch = 0;
        bool watched = false;
        RecordingStatus::Status recordingStatus = RecordingStatus::Unknown;
        QString channelId, channelMajorName, inConflictWith;
        QString programId, showId, title, synopsis, type, rating, episodeTitle;
        int season = 0, episode = 0;
        CategoryTypes category = CategoryOther;
        Thumbnails thumbs;
        QUrl trickplayUrl;
    };

    explicit RecordingItem(QObject *parent = nullptr) : RecordingItem(Fields(), parent) {}
    explicit RecordingItem(const Fields &fields, QObject *parent = nullptr);
    RecordingItem(const RecordingItem &other) : RecordingItem(other.m, other.parent()) {}
    RecordingItem &operator=(const RecordingItem &other);

    /// From one record of the server's listing.
    static RecordingItem fromJson(const json::Value &record);
    void reset() { m = {}; }

    static QHash<int, QByteArray> roleNames();
    QVariant data(int role) const;
    const Fields &fields() const { return m; }

    QDateTime startTime() const { return QDateTime::fromSecsSinceEpoch(quint32(m.startTimeEpoch)); }
    QDateTime endTime() const { return QDateTime::fromSecsSinceEpoch(quint32(m.endTimeEpoch)); }
    bool isOnNow() const;
    bool isCurrentlyRecording() const;
    /// It has ended, but the server has not yet called it recorded.
    bool isCurrentlyProcessing() const;

    int watchedDuration() const { return m.watchedDuration; }
    void setWatchedDuration(int seconds);
    /// Marked so, or played to more than nine tenths.
    bool isWatched() const;
    void setIsWatched(bool watched);
    RecordingStatus::Status recordingStatus() const { return m.recordingStatus; }
    void setRecordingStatus(RecordingStatus::Status status);

signals:
    void probeOnly();
    void recordingChanged(const QString &recordingId);

private:
    Fields m;
};

} // namespace velmo

Q_DECLARE_METATYPE(velmo::RecordingItem)

#pragma once

#include "thumbnails.h"

#include <QObject>
#include <QStringList>

namespace velmo {

/// A show of which there are recordings. Copied like a value; lives on the GUI thread.
class RecordingShowItem : public QObject {
    Q_OBJECT
    // clang-format off
    Q_PROPERTY(QString showId MEMBER (m.showId) CONSTANT)
    Q_PROPERTY(QString title MEMBER (m.title) CONSTANT)
    Q_PROPERTY(QString synopsis MEMBER (m.synopsis) CONSTANT)
    Q_PROPERTY(int seasonCount READ seasonCount NOTIFY seasonCountChanged)
    Q_PROPERTY(int episodeCount READ episodeCount NOTIFY episodeCountChanged)
    Q_PROPERTY(QString seasons READ seasons CONSTANT)
    Q_PROPERTY(QString horizontalThumbPath MEMBER (m.thumbs.horizontal) CONSTANT)
    Q_PROPERTY(QString verticalThumbPath MEMBER (m.thumbs.vertical) CONSTANT)
    // clang-format on

public:
    struct Fields {
        /// Empty when the server's record could not be read whole.
        QString showId;
        QString title, synopsis;
        int episodeCount = 0;
        QStringList seasons;
        Thumbnails thumbs;
        /// In seconds since 1970.
        qint64 lastRecorded = 0;
    };

    explicit RecordingShowItem(QObject *parent = nullptr) : QObject(parent) {}
    RecordingShowItem(const RecordingShowItem &other) : QObject(other.parent()), m(other.m) {}
    RecordingShowItem &operator=(const RecordingShowItem &other);

    /// From one record of the server's listing.
    static RecordingShowItem fromJson(const json::Value &record);
    /// Keeps the time of the last recording.
    void reset();

    static QHash<int, QByteArray> roleNames();
    QVariant data(int role) const;
    const Fields &fields() const { return m; }

    void addSeason(int season);
    int seasonCount() const { return m.seasons.size(); }
    /// In descending order as text: "2,10,1".
    QString seasons() const { return m.seasons.join(','); }
    int episodeCount() const { return m.episodeCount; }
    void setEpisodeCount(int count);

signals:
    void seasonCountChanged();
    void episodeCountChanged();

private:
    Fields m;
};

} // namespace velmo

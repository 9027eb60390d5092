#pragma once

#include <QObject>
#include <QPointer>
#include <QVector>

#include <memory>

namespace velmo {

/// Media entries in order, with a current one, a play mode and a repeat mode. Lives on the GUI thread.
/// The entries are LocalSource objects, which the playlist keeps alive when their folder is left.
class Playlist : public QObject {
    Q_OBJECT
    Q_PROPERTY(PlaylistPlayMode playMode READ playMode WRITE setPlayMode NOTIFY playModeChanged)
    Q_PROPERTY(int currentIndex READ currentIndex WRITE setCurrentIndex NOTIFY currentIndexChanged)
    Q_PROPERTY(PlaylistRepeatMode repeat READ repeat WRITE setRepeat NOTIFY repeatChanged)
    Q_PROPERTY(int count READ count NOTIFY countChanged)
    Q_PROPERTY(bool singleItem READ singleItem WRITE setSingleItem NOTIFY singleItemChanged)

public:
    enum PlaylistPlayMode { PlaylistPlayModeNormal, PlaylistPlayModeShuffle };
    Q_ENUM(PlaylistPlayMode)
    enum PlaylistRepeatMode { PlaylistRepeatModeNone, PlaylistRepeatModeOne, PlaylistRepeatModeAll };
    Q_ENUM(PlaylistRepeatMode)

    explicit Playlist(QObject *parent = nullptr);

    PlaylistPlayMode playMode() const { return m_playMode; }
    void setPlayMode(PlaylistPlayMode mode);
    PlaylistRepeatMode repeat() const { return m_repeat; }
    void setRepeat(PlaylistRepeatMode mode);
    /// The one entry is to be shown on its own, like a picture that a phone sent.
    bool singleItem() const { return m_singleItem; }
    void setSingleItem(bool single);

    int count() const { return m_entries.size(); }
    Q_INVOKABLE void append(QObject *source);
    /// Null outside the list.
    Q_INVOKABLE QObject *at(int index) const;
    /// Announces the current index, but not the count.
    void clear();

    /// -1 while no entry is chosen.
    int currentIndex() const { return m_currentIndex; }
    /// Marks the entry as played. An index outside -1 to count - 1 is ignored.
    void setCurrentIndex(int index);
    Q_INVOKABLE void setCurrentIndexByVirtualUrl(const QString &virtualUrl);
    /// Both answer the new current index: -1 past either end, unless the list repeats.
    Q_INVOKABLE int next();
    Q_INVOKABLE int previous();
    /// Whether exactly one entry has been played.
    Q_INVOKABLE bool isFirstPlayedItem() const;

signals:
    void playModeChanged();
    void currentIndexChanged();
    void repeatChanged();
    void countChanged();
    void singleItemChanged();

private:
    struct Entry {
        QPointer<QObject> source;
        std::shared_ptr<QObject> share; ///< Empty for an object that has an owner of its own.
        bool played = false;
    };

    int step(int neighbour, int wrapped);

    QVector<Entry> m_entries;
    PlaylistPlayMode m_playMode = PlaylistPlayModeNormal;
    PlaylistRepeatMode m_repeat = PlaylistRepeatModeNone;
    int m_currentIndex = -1;
    bool m_singleItem = false;
};

} // namespace velmo

#pragma once

#include <QObject>
#include <QTimer>

namespace velmo {

class MediaPlayerManager;

/// Tells the maker's server how far the viewer has watched a recording, once its playback has ended. Owned by
/// the Application; lives on the GUI thread.
class RecordingsActions : public QObject {
    Q_OBJECT

public:
    /// How far a recording has been played; the times are whole seconds, 0 where unknown.
    struct Progress {
        QString recordingId;
        int watched = 0, total = 0;
    };

    explicit RecordingsActions(MediaPlayerManager *player, QObject *parent = nullptr);

    /// Posts nothing for an empty id, or when neither time is known.
    static void report(const Progress &progress);

private:
    void mediaStateChanged(int state);
    QString recordingInPlayer() const;
    void noteProgress();
    void finish();

    MediaPlayerManager *m_player;
    /// Noted while it plays, since a player that has stopped knows nothing any more.
    Progress m_progress;
    QTimer m_noteTimer;
};

} // namespace velmo

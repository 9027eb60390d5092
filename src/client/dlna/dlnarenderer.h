#pragma once

#include <basekit/taskqueue.h>
#include <bdlna/dmr.h>

#include <QUrl>

#include <atomic>
#include <optional>

namespace velmo {

class MediaPlayerManager;

/// Plays and shows what controllers send, and tells them what becomes of it, also at the viewer's hands.
/// Owned by Dlna, on the GUI thread; the player manager and the picture playlist must outlive it.
///
/// Neither side waits for the other: the kit's thread queues each command with the medium that it was meant
/// for, and the outcome goes back as the kit's state.
class DlnaRenderer : public QObject {
public:
    explicit DlnaRenderer(const BUPnPDeviceInfo &deviceInfo);
    ~DlnaRenderer() override;

private:
    struct Medium {
        QUrl url;
        /// The text of its DIDL-Lite item.
        QString metadata;
        bool isImage = false;
    };
    /// What of a controller's is on the screen. The player tells that it has closed a medium, and then why.
    enum class Showing { Nothing, Closed, Picture, Requested, Opening, Open };

    void createMediaInterface();

    // On the kit's thread.
    void queueStateChange(BDlna_MediaState state);
    void bmediaOnGetStatus(BDlna_MediaStatus *status) const;

    // The controllers' commands.
    void mmiOnMediaStateChanged(BDlna_MediaState state, const Medium &medium);
    void startPlayback(const Medium &medium);
    void setPaused(bool paused);
    void bmediaOnSeek(int seconds);
    /// Leaves alone what the viewer plays.
    void stopPlayback();
    void showPicture(const Medium &medium);

    // What becomes of them.
    void onMediaStatusChanged(int status);
    void onError();
    void onPausedChanged();
    void onPictureChanged();
    bool holdsPlayer() const { return m_showing >= Showing::Requested; }
    void end();
    void fail();
    /// Whether no newer command is on its way, which will report in its turn.
    bool mayReport() const;
    void report(BDlna_MediaState state);

    MediaPlayerManager &m_player;
    TaskQueue m_commands;
    std::atomic<int> m_queuedStates{0};
    BDlna_Mmi *m_mmiHandle = nullptr;
    BDlna_DmrHandle m_dmrHandle = nullptr;
    Showing m_showing = Showing::Nothing;
    QUrl m_picture;
    // Asked for while the medium was opening.
    bool m_startPaused = false;
    std::optional<int> m_startSeconds;
};

} // namespace velmo

#pragma once

#include <basekit/worker.h>

#include <QObject>
#include <QVariantMap>

#include <mutex>

class QRect;

namespace velmo {

/// The display as `server` last described it.
struct DisplayState {
    /// 0 is 720p, 1 1080p and 2 480p; -1 when it is not known.
    int resolution = -1;
    /// 0 is 2D, 1 side by side, 2 over-under and 3 full.
    int mode3d = 0;
    QVariantList supportedResolutions;
    QVariantList supported3dModes;
    /// Not in standby, and plugged in.
    bool televisionOn = true;

    bool operator==(const DisplayState &other) const;
};

/// Talks to `server` about the display on a thread of its own, so that no caller ever waits for it.
/// Requests go out in order, and a newer one takes the place of one of its kind that still waits. Each
/// answers false when it can't succeed: its argument is invalid, or `server` was away when last asked.
/// Owned by the main window; any thread may call.
class DisplayControl : public QObject {
    Q_OBJECT

public:
    ~DisplayControl() override;

    DisplayState state() const;
    /// The same, with the mode that is still being switched to.
    DisplayState expectedState() const;
    /// Has the state read anew.
    void readState();
    /// Reads the state, and repeats what a change of mode or a new `server` has lost.
    void restore();
    /// False when requests are still under way after that time.
    bool waitUntilIdle(std::chrono::milliseconds limit);

    bool setResolution(int resolution);
    bool set3dMode(int mode);
    /// The rectangle lies in the design frame.
    bool setVideoWindow(bool visible, const QRect &rect);
    bool setVideoWindowSettings(bool stretch, bool deinterlace);
    bool setPowersave(bool enabled);

signals:
    /// Both may come from the worker thread.
    void stateChanged();
    void requestFailed(const QString &action);

private:
    struct Request {
        QString action;
        QVariantMap parameters;
    };

    bool changeMode(const Request &request, int DisplayState::*member, int value);
    bool send(const Request &request, bool lasting = false);
    void enqueue(const Request &request);
    void fetchState(int modeChanges);
    void deliver(const Request &request);

    mutable std::mutex m_mutex;
    DisplayState m_state;
    DisplayState m_expectedState;
    /// How many were asked for. A state that was read for an earlier one is no news of the last.
    int m_modeChanges = 0;
    bool m_serverAnswers = true;
    /// The parameters of the requests that restore() repeats, by action.
    QMap<QString, QVariantMap> m_lasting;
    Worker m_worker;
};

} // namespace velmo

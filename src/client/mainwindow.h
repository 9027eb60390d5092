#pragma once

#include "display/displaycontrol.h"

#include <basekit/wallclock.h>

#include <QDateTime>
#include <QPointer>
#include <QTimer>
#include <QWidget>

#include <memory>

namespace velmo {

class AudioPlayer;

/// The one top-level window, which QML knows as "Window". It sees every key before the view does, runs the
/// idle timers and the screen saver, plays the key sound and controls the display. Owned by the
/// Application; lives on the GUI thread, but the display slots may be called from any.
class MainWindow : public QWidget {
    Q_OBJECT

public:
    explicit MainWindow(QWidget *parent = nullptr);
    ~MainWindow() override;

    void setFullScreen(bool fullScreen) { m_fullScreen = fullScreen; }
    /// Takes the widget over, and deletes the one before.
    void setCentralWidget(QWidget *widget);
    DisplayControl &display() { return m_display; }
    /// Notes the picture's mode, in which the next process starts if this one dies before endTrial().
    Q_INVOKABLE void beginTrial();
    Q_INVOKABLE void endTrial();
    /// Leaves a mode that the viewer was trying when the last process died.
    void leaveInterruptedTrial();

    void startGUIAudio();
    void stopGUIAudio();

    Q_INVOKABLE void startScreenSaver();
    void stopScreenSaver();
    Q_INVOKABLE QDateTime getLastKeyTime() const { return m_lastKeyTime; }

signals:
    void screenSaverStart();
    void screenSaverStop();
    void videoToForeground();
    void hiddenSequenceEntered();
    void goHome();
    /// One of the display getters has a new answer.
    void displayChanged();
    /// `server` refused a request that a display setter had accepted, or did not answer it.
    void displayRequestFailed(const QString &action);

public slots:
    void show();
    /// In minutes; 0 switches the idle timers off.
    void setIdleTime(int interval);

    // None of the display slots waits for `server`: see DisplayControl.
    QVariantList getSupportedResolutions() const { return m_display.expectedState().supportedResolutions; }
    QVariantList getSupported3dModes() const { return m_display.expectedState().supported3dModes; }
    bool setResolution(int resolution) { return m_display.setResolution(resolution); }
    bool set3dMode(int mode) { return m_display.set3dMode(mode); }
    int getCurrentResolution() const { return m_display.expectedState().resolution; }
    int getCurrent3dMode() const { return m_display.expectedState().mode3d; }
    bool isTelevisionOn() const { return m_display.expectedState().televisionOn; }
    bool resetWindowPositionAndSize();
    /// Puts the video window back where we last had it, after another program has moved it.
    void restoreVideoWindow() { m_display.restore(); }
    bool setVideoWindowPositionAndSize(bool visible, const QRect &rect);
    bool setVideoWindowSettings(bool stretch, bool deinterlace);
    bool setPowersaveState(bool enabled) { return m_display.setPowersave(enabled); }

    void mediaMonitor();
    void inputIdleAndMediaIdleTimeout();
    void inputIdleAndMediaActiveTimeout();
    void mediaOpenedChanged(bool opened);
    void onSoundEffectsVolumeChanged();
    void goToHomePage() { emit goHome(); }

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    bool videoActive() const;
    void restartIdleTimers();
    void playKeySound();
    void followHiddenSequence(int key);

    DisplayControl m_display;
    QPointer<QWidget> m_centralWidget;
    QTimer m_screenSaverTimer{this};
    QTimer m_foregroundTimer{this};
    QTimer m_mediaMonitorTimer{this};
    bool m_fullScreen = false;
    bool m_screenSaverRuns = false;
    std::unique_ptr<AudioPlayer> m_soundPlayer;
    QString m_keySequence;
    QDateTime m_lastKeyTime = WallClock::now();
};

} // namespace velmo

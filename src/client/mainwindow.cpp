/*
 * Runs the top-level window and what depends on key presses: idle timers, screen saver, key sound
 * and a hidden key sequence. Keys for the central widget pass through eventFilter() first, which
 * restarts both timers and swallows the key that ends the screen saver. When the timers run out,
 * one starts the screen saver and the other asks for a playing video to come to the front;
 * mediaMonitor() holds the first back during playback. Display requests go on to DisplayControl,
 * and a trial of a picture mode is noted in a file that outlives the process.
 */
#include "mainwindow.h"

#include "application.h"
#include "audio/audioplayer.h"
#include "audio/audioplayerfactory.h"
#include "display/designframe.h"
#include "livetv/livetv.h"
#include "settings/localsettings.h"
#include "video/mediaplayermanager.h"

#include <basekit/fileutils.h>
#include <basekit/logger.h>

#include <QFile>
#include <QKeyEvent>
#include <QScreen>

namespace velmo {

using namespace std::chrono_literals;

namespace {

// Right, down, left, up, P, and the same once more, in the letters of keyLetters.
const QString hiddenSequence = "RDLUPRDLUP";
const QMap<int, QString> keyLetters{
    {Qt::Key_Up, "U"}, {Qt::Key_Down, "D"},  {Qt::Key_Left, "L"}, {Qt::Key_Right, "R"},
    {Qt::Key_P, "P"},  {Qt::Key_Pause, "P"}, {Qt::Key_Play, "P"}, {Qt::Key_MediaPlay, "P"},
};

/// Percent of the normal volume, by the setting: off, low, medium, high.
const QList<int> soundLevels{0, 25, 100, 125};

/// The most that a timer's milliseconds can hold.
constexpr int longestIdleMinutes = std::numeric_limits<int>::max() / 60000;

/// Outside the temporary folder, which each start clears.
constexpr char modeBeforeTrial[] = "/tmp/velmo-mode-before-trial";

} // namespace

MainWindow::MainWindow(QWidget *parent) : QWidget(parent)
{
    setAttribute(Qt::WA_TranslucentBackground);

    m_screenSaverTimer.setObjectName("screenSaver");
    m_screenSaverTimer.setSingleShot(true);
    m_foregroundTimer.setObjectName("foreground");
    m_foregroundTimer.setSingleShot(true);
    connect(&m_screenSaverTimer, &QTimer::timeout, this, &MainWindow::inputIdleAndMediaIdleTimeout);
    connect(&m_foregroundTimer, &QTimer::timeout, this, &MainWindow::inputIdleAndMediaActiveTimeout);
    connect(&m_mediaMonitorTimer, &QTimer::timeout, this, &MainWindow::mediaMonitor);
    connect(&m_display, &DisplayControl::stateChanged, this, &MainWindow::displayChanged);
    connect(&m_display, &DisplayControl::requestFailed, this, &MainWindow::displayRequestFailed);

    // The Application has to have its player manager and settings ready before this window is
    // constructed.
    const Application *application = Application::instance();
    connect(application->mediaPlayerManager(), &MediaPlayerManager::openedChanged, this,
            &MainWindow::mediaOpenedChanged);
    connect(application->localSettings(), &LocalSettings::soundEffectsVolumeChanged, this,
            &MainWindow::onSoundEffectsVolumeChanged);

    // The window works without a sound player, so each use of it checks for null.
    m_soundPlayer = AudioPlayerFactory::createAudioPlayer();
    if (!m_soundPlayer)
        logWarning() << Q_FUNC_INFO << "create gui audio engine failed";
    startGUIAudio();
    onSoundEffectsVolumeChanged();

    m_display.readState();
    resetWindowPositionAndSize();
    setPowersaveState(false);
    // Has to stay well below a minute, the shortest idle time, so that mediaMonitor() gets its
    // turn before the screen saver's timer runs out.
    m_mediaMonitorTimer.start(10s);
}

MainWindow::~MainWindow() = default;

void MainWindow::setCentralWidget(QWidget *widget)
{
    // The old widget goes first, so the new one must not be the same. Deleting it also clears the
    // QPointer.
    delete m_centralWidget;
    m_centralWidget = widget;
    if (!widget)
        return;

    widget->setParent(this);
    // The size is chosen here, so setFullScreen() has to be called before.
    widget->setGeometry({QPoint(), m_fullScreen ? QGuiApplication::primaryScreen()->size() : windowedSize});
    widget->installEventFilter(this);
    widget->setFocus();
    // setParent() hides a widget, and a child that joins a visible window does not appear by
    // itself.
    if (isVisible())
        widget->show();
}

// QWidget::show() is not virtual, so a call through a QWidget pointer would bypass this one.
void MainWindow::show()
{
    if (m_fullScreen) {
        setGeometry(QGuiApplication::primaryScreen()->geometry());
        showFullScreen();
    } else {
        resize(m_centralWidget ? m_centralWidget->size() : windowedSize);
        showNormal();
    }
    activateWindow();
}

void MainWindow::beginTrial()
{
    const DisplayState before = m_display.expectedState();
    FileUtils::writeAtomically(modeBeforeTrial, QByteArray::number(before.resolution) + ' ' +
                                                    QByteArray::number(before.mode3d));
}

void MainWindow::endTrial()
{
    QFile::remove(modeBeforeTrial);
}

// The file exists only if beginTrial() was not followed by endTrial(). Its text is the resolution,
// a blank and the 3D mode; a number that is missing or malformed counts as 0.
void MainWindow::leaveInterruptedTrial()
{
    QFile file(modeBeforeTrial);
    if (!file.open(QIODevice::ReadOnly))
        return;
    const QByteArrayList before = file.read(16).split(' ');
    logInfo() << "returning to the mode before the interrupted trial:" << before;
    m_display.setResolution(before.value(0).toInt());
    m_display.set3dMode(before.value(1).toInt());
    // Removes the note, or the next start would switch the mode again.
    endTrial();
}

bool MainWindow::resetWindowPositionAndSize()
{
    return setVideoWindowPositionAndSize(true, {QPoint(), designFrame});
}

bool MainWindow::setVideoWindowPositionAndSize(bool visible, const QRect &rect)
{
    return m_display.setVideoWindow(visible, rect);
}

bool MainWindow::setVideoWindowSettings(bool stretch, bool deinterlace)
{
    return m_display.setVideoWindowSettings(stretch, deinterlace);
}

bool MainWindow::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::KeyPress) {
        m_lastKeyTime = WallClock::now();
        restartIdleTimers();
        // The key that wakes the screen does nothing else: it reaches no view, makes no sound and
        // doesn't count for the hidden sequence.
        if (m_screenSaverRuns) {
            stopScreenSaver();
            return true;
        }
        playKeySound();
        followHiddenSequence(static_cast<QKeyEvent *>(event)->key());
    }
    return QWidget::eventFilter(watched, event);
}

void MainWindow::followHiddenSequence(int key)
{
    // A key without a letter adds nothing, so it neither advances nor breaks the sequence.
    m_keySequence += keyLetters.value(key);
    const bool complete = m_keySequence == hiddenSequence;
    // A wrong key clears the text and does not begin a new attempt itself: after right, down,
    // right it is empty. It is cleared before the signal, so that listeners find it fresh.
    if (complete || !hiddenSequence.startsWith(m_keySequence))
        m_keySequence.clear();
    if (complete)
        emit hiddenSequenceEntered();
}

void MainWindow::setIdleTime(int interval)
{
    logInfo() << "Set screen saver timeout to" << interval << "minutes";
    for (QTimer *timer : {&m_screenSaverTimer, &m_foregroundTimer}) {
        // Stopped first, since a running timer that is set to 0 would fire at once, and
        // restartIdleTimers() does not touch timers that are off.
        timer->stop();
        // Negative times become 0, which is off, and more than 35791 minutes would overflow the
        // timer's int.
        timer->setInterval(std::chrono::minutes(qBound(0, interval, longestIdleMinutes)));
    }
    restartIdleTimers();
}

void MainWindow::restartIdleTimers()
{
    // Both timers have the same interval, so asking one is enough. Until the first setIdleTime()
    // it is 0.
    if (m_screenSaverTimer.interval() == 0)
        return;
    m_screenSaverTimer.start();
    m_foregroundTimer.start();
}

// Stops the timers and then does by hand what the screen saver's timer would do, so that it cannot
// start a second time.
void MainWindow::startScreenSaver()
{
    m_screenSaverTimer.stop();
    m_foregroundTimer.stop();
    inputIdleAndMediaIdleTimeout();
}

void MainWindow::stopScreenSaver()
{
    restartIdleTimers();
    setPowersaveState(false);
    // Cleared before the signal, so that the slots find the screen saver ended.
    m_screenSaverRuns = false;
    emit screenSaverStop();
}

void MainWindow::inputIdleAndMediaIdleTimeout()
{
    // From here on the next key is swallowed by eventFilter(), and opening media ends the screen
    // saver too.
    m_screenSaverRuns = true;
    setPowersaveState(true);
    emit screenSaverStart();
}

// mediaMonitor() leaves this timer alone, so it does run out during playback. With 10 minutes set,
// a playing video is called to the front 10 minutes after the last key.
void MainWindow::inputIdleAndMediaActiveTimeout()
{
    if (videoActive())
        emit videoToForeground();
}

void MainWindow::mediaMonitor()
{
    // Only a running timer is pushed back, as starting one that is switched off would fire it at
    // once. With 5 minutes set, the screen saver comes up to 5 minutes after a film ends, counted
    // from the last check.
    if (m_screenSaverTimer.isActive() && videoActive())
        m_screenSaverTimer.start();
}

void MainWindow::mediaOpenedChanged(bool opened)
{
    if (opened && m_screenSaverRuns)
        stopScreenSaver();
}

// Paused media and a channel that is still tuning don't count, so the screen saver may come during
// either.
bool MainWindow::videoActive() const
{
    const MediaPlayerManager *player = Application::instance()->mediaPlayerManager();
    if (!player->opened() || player->paused() || player->externalPlayerState() == MediaState::PausedState)
        return false;
    return !player->isLivetv() || Application::instance()->liveTV()->status() != LiveTVStatus::Tuning;
}

void MainWindow::startGUIAudio()
{
    if (m_soundPlayer)
        m_soundPlayer->start();
}

void MainWindow::stopGUIAudio()
{
    if (m_soundPlayer)
        m_soundPlayer->stop(false);
}

void MainWindow::onSoundEffectsVolumeChanged()
{
    logInfo() << Q_FUNC_INFO;
    // Setting 2 gives 100 percent and setting 3 gives 125; one outside the list gives 0, which is
    // silence.
    if (m_soundPlayer)
        m_soundPlayer->setVolume(
            soundLevels.value(Application::instance()->localSettings()->soundEffectsVolume()));
}

void MainWindow::playKeySound()
{
    const Application *application = Application::instance();
    // Opened media silences the key sound, even while it is paused.
    if (m_soundPlayer && !application->mediaPlayerManager()->opened())
        m_soundPlayer->playfile(application->skinDirectory() + "/sounds/select.wav", true, true);
}

} // namespace velmo

#include "moc_mainwindow.cpp"

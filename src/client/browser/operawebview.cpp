/*
 * Runs the browser as a separate process and steers it over a channel. setUrl() sends the address
 * to a running browser, or has launch() start one with the address, options and profile as they
 * are at that moment. Commands go out through sendCmdToBrowser(), and what the browser reports
 * comes back as signals of the channel. A timer asks once a minute whether a video is playing, and
 * the answer becomes the external player state of the media player manager. The destructor asks
 * the browser to end and then gives up the process object.
 */
#include "operawebview.h"

#include "application.h"
#include "apps/appssettings.h"
#include "browserprocess.h"
#include "browserprofile.h"
#include "mainwindow.h"
#include "network/networkmanager.h"
#include "settings/localsettings.h"
#include "video/mediaplayermanager.h"

#include <basekit/logger.h>

#include <linux/input-event-codes.h>

#include <map>

namespace velmo {

namespace {

using namespace std::chrono_literals;

constexpr auto videoStatusInterval = 60s;
constexpr auto timeToQuit = 30s;

// From Qt's key codes to those of the Linux input system, for example from Qt::Key_Left to
// KEY_LEFT, which is 105. Escape and Play are not here because keyEvent() takes their codes from
// the options and from pauseKey.
const std::map<int, int> linuxKeyCodes = {
    {Qt::Key_Return, KEY_ENTER}, {Qt::Key_Left, KEY_LEFT}, {Qt::Key_Up, KEY_UP},
    {Qt::Key_Right, KEY_RIGHT},  {Qt::Key_Down, KEY_DOWN},
};

QString userAgentSuffix()
{
    const bool wired =
        Application::instance()->networkManager()->readConfiguredInterface() == NetworkManager::WiredIface;
    return QString(",VelmoTv/2.4.0 (Velmo, tarnel, %1)").arg(wired ? "wired" : "wireless");
}

void setPlaying(bool playing)
{
    // The managers may go before the scene does.
    if (MediaPlayerManager *manager = Application::instance()->mediaPlayerManager())
        manager->setExternalPlayerState(playing ? MediaState::PlayingState : MediaState::StoppedState);
}

} // namespace

OperaWebView::OperaWebView(QQuickItem *parent)
    : QQuickItem(parent), m_browserFolder(browserFolder()), m_process(new BrowserProcess)
{
    logInfo() << "browser dir is" << m_browserFolder;
    useProfile(sharedProfile);

    connect(m_process, qOverload<int, QProcess::ExitStatus>(&QProcess::finished), this,
            &OperaWebView::finishedSlot);
    connect(m_process, &QProcess::errorOccurred, this, &OperaWebView::errorSlot);
    connect(m_process, &QProcess::started, this, &OperaWebView::startedSlot);
    // The receiver is the main window and not this item, so this connection survives the
    // disconnect() in the destructor.
    connect(m_process, &BrowserProcess::gone, Application::instance()->mainWindow(),
            &MainWindow::restoreVideoWindow);
    connect(&m_channel, &BrowserChannel::loadComplete, this, &OperaWebView::onLoadComplete);
    // An answer may be handled after the browser has ended, and must not set the player state back
    // to playing then.
    connect(&m_channel, &BrowserChannel::videoStatus, this,
            [this](bool playing) { setPlaying(playing && m_process->isRunning()); });
    connect(&m_channel, &BrowserChannel::backLeaves, this, [this](bool leaves) {
        m_backLeaves = leaves;
        emit backLeavesChanged();
    });
    connect(&m_videoStatusTimer, &QTimer::timeout, this, &OperaWebView::getVideoStatus);
    m_videoStatusTimer.start(videoStatusInterval);
}

OperaWebView::~OperaWebView()
{
    // finishedSlot() is cut off by the disconnect() below, so the player state has to be reset
    // here.
    setPlaying(false);
    logInfo() << "OperaLauncher::~OperaLauncher";
    m_process->disconnect(this);
    // Keeps sendCmdToBrowser() from emitting stopped() out of the destructor when the quit command
    // can't be sent.
    m_pageLoaded = false;
    kill();
    m_process->abandon();
}

bool OperaWebView::isRunning() const
{
    return m_process->isRunning() || m_process->isWaitingToStart();
}

void OperaWebView::setAppId(const QString &appId)
{
    // std::exchange stores the new id and returns the old one, so setting the same id again does
    // not prepare the profile a second time.
    if (std::exchange(m_appId, appId) != appId)
        useProfile(appId.isEmpty() ? sharedProfile : AppsSettings::webFolder(appId));
}

void OperaWebView::useProfile(const QString &profile)
{
    m_profile = profile;
    prepareBrowserProfile(m_browserFolder, profile, Application::instance()->localSettings()->language());
}

void OperaWebView::setUrl(const QUrl &url)
{
    logInfo() << "set url to" << maskedUrl(url);
    m_url = url;
    // A browser that is already leaving can't be counted on to show another page, so launch() is
    // called for a new one, which gets the address as an argument.
    if (m_process->isRunning() && !m_process->isLeaving())
        sendCmdToBrowser("SetUrl", {{"url", url.toString(QUrl::FullyEncoded)}});
    else
        launch();
}

void OperaWebView::launch()
{
    QProcessEnvironment environment = browserEnvironment(m_browserFolder, m_profile);
    environment.insert("OPERA_NAVIGATION", m_options.value("navigation", true).toBool() ? "YES" : "NO");
    // A width that is missing, zero or not a number converts to 0, and the variable is then not
    // set here.
    if (const int width = m_options["width"].toInt())
        environment.insert("OPERA_PAGE_WIDTH", QString::number(width));
    m_process->setProcessEnvironment(environment);

    const QString suffix = userAgentSuffix();
    logInfo() << "user-agent suffix" << suffix;
    m_process->launch(m_browserFolder + "velmo-browser",
                      {"-u", m_url.toString(QUrl::FullyEncoded), "-p", BrowserChannel::browserPath, "-c",
                       BrowserChannel::ownPath, "-s", suffix});
    logInfo() << "launch opera";
}

void OperaWebView::kill()
{
    // A browser that has only just been started has no socket yet.
    if (!sendCmdToBrowser("quit"))
        m_process->interrupt();
    // The limit applies to both ways of ending, as neither the command nor the interrupt shows
    // that the browser obeys.
    m_process->expectEnd(timeToQuit);
}

void OperaWebView::keyEvent(bool pressed, int key, int modifier)
{
    logDebug() << __FILE__ << "keyEvent"
               << "key *** modifier" << modifier;
    // Stays 0 when there is nothing to send: for an unknown key, for Play while pauseKey is 0, and
    // for Escape when "back_key" is 0. Without a "back_key", Escape is sent as KEY_ESC.
    int code = 0;
    if (key == Qt::Key_Play)
        code = m_pauseKey;
    else if (key == Qt::Key_Escape)
        code = m_options.value("back_key", KEY_ESC).toInt();
    else if (const auto known = linuxKeyCodes.find(key); known != linuxKeyCodes.end())
        code = known->second;
    else
        logInfo() << "unknown key";

    if (code != 0)
        sendCmdToBrowser(pressed ? "KeyPressed" : "KeyReleased", {{"key", code}, {"modifier", 0}});
}

void OperaWebView::getVideoStatus()
{
    sendCmdToBrowser("VideoStatus");
}

// Returns whether the command went out. Once a page has loaded, a failure is also announced by
// stopped(), so the regular video question can reveal a lost browser even when nobody presses a
// key.
bool OperaWebView::sendCmdToBrowser(const QString &cmd, const QVariantMap &args)
{
    // While ours doesn't run, the socket may belong to the browser of another item.
    const bool sent = m_process->isRunning() && m_channel.send(cmd, args);
    if (!sent && m_pageLoaded)
        emit stopped();
    return sent;
}

void OperaWebView::onLoadComplete(bool success)
{
    // While the next browser still waits to start, a report can't be about its page, so it must
    // not count as started() or error().
    if (m_process->isWaitingToStart())
        return;
    if (success) {
        m_pageLoaded = true;
        emit started();
    } else {
        emit error();
    }
}

void OperaWebView::startedSlot()
{
    logInfo() << "started";
}

// QProcess reports a crash both here and as finished, so a crash leads to error() and stopped(),
// but a failed start to error() alone.
void OperaWebView::errorSlot(QProcess::ProcessError processError)
{
    logInfo() << "errorSlot"
              << "error" << int(processError);
    emit error();
}

void OperaWebView::finishedSlot(int exitCode, QProcess::ExitStatus exitStatus)
{
    logInfo() << "finishedSlot"
              << "exit code" << exitCode << "and status" << int(exitStatus);
    setPlaying(false);
    emit stopped();
}

} // namespace velmo

#include "moc_operawebview.cpp"

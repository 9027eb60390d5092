// What the interface and the other components ask of the running Application.

#include "application.h"

#include "apps/appmanager.h"
#include "livetv/livetv.h"
#include "mainwindow.h"
#include "maker/serverws.h"
#include "maker/timezoneservice.h"
#include "settings/localsettings.h"
#include "stagedloader.h"
#include "system/systemactions.h"
#include "video/mediaplayermanager.h"

#include <basekit/logger.h>
#include <basekit/timeutils.h>

#include <QUrlQuery>

namespace velmo {

namespace {

/// Works before the event loop runs too, where quit() does nothing.
void quitSoon()
{
    // The call waits in the event queue until exec() takes it up, so a restart asked for during
    // start-up is not lost.
    QMetaObject::invokeMethod(Application::instance(), &Application::quit, Qt::QueuedConnection);
}

} // namespace

QString Application::upTime() const
{
    // Counts from initialize(), which starts the timer: 5,400,000 ms make 01:30.
    return TimeUtils::msToHM(uint(m_sinceInitialize.elapsed()));
}

void Application::loadNetworkResources(NetworkResourcesStage resources)
{
    m_managers.stagedLoader->load(resources);
}

bool Application::networkResourcesLoaded() const
{
    // Before the loader exists the answer is false.
    return m_managers.stagedLoader && m_managers.stagedLoader->isLoaded();
}

bool Application::isWebSocketConnected() const
{
    return serverWebSocket() && serverWebSocket()->isConnected();
}

void Application::getTimezone()
{
    m_managers.timezoneService->getTimezone();
}

void Application::rebootHost(RebootCause why)
{
    SystemActions::rebootHost(why);
}

void Application::bootToRecovery()
{
    SystemActions::bootToRecovery();
}

bool Application::initiateUpgrade()
{
    return SystemActions::initiateUpgrade();
}

void Application::factoryReset()
{
    SystemActions::factoryReset();
}

void Application::clearSettingsAndRestart()
{
    logInfo() << "clear settings and restart client";
    // Cleared at once, while the quit waits for the event loop: code that runs in between finds
    // the settings already emptied.
    localSettings()->clear();
    quitSoon();
}

void Application::restart()
{
    logInfo() << "restart client";
    quitSoon();
}

void Application::goHome(bool queued)
{
    if (!mainWindow())
        return;
    // A blocking call from the GUI thread to itself would never end, so there the call is direct.
    // Without queued, the caller has to be on that thread already.
    if (!queued || isGuiThread())
        return mainWindow()->goToHomePage();

    const auto goHomeNow = [this] {
        emit onGoHome();
        mainWindow()->goToHomePage();
    };
    // The caller sleeps until the lambda has run, so it must hold no lock that the GUI thread
    // waits for.
    QMetaObject::invokeMethod(mainWindow(), goHomeNow, Qt::BlockingQueuedConnection);
}

void Application::launchBrowser(const QString &url)
{
    logInfo() << "launch browser to" << maskedUrl(url);
    // Runs directly on the window's thread and is queued from any other, so the lambda keeps its
    // own copy of url. The screen saver stops before the request goes out.
    QMetaObject::invokeMethod(mainWindow(), [this, url] {
        mainWindow()->stopScreenSaver();
        emit launchBrowserRequest(url);
    });
}

void Application::closeBrowser()
{
    logInfo() << "close browser";
    // Emits the signal on the application's thread, whichever thread calls.
    QMetaObject::invokeMethod(this, &Application::closeBrowserRequest);
}

bool Application::autoPlayFromCommandLine()
{
    const QStringList words = arguments();
    // A single word is just the program's name, and a last word with a dash is an option, not
    // something to play.
    if (words.size() < 2 || words.last().startsWith('-'))
        return false;

    const QUrl url(words.last());
    if (url.scheme() != "app") {
        mediaPlayerManager()->stop();
        mediaPlayerManager()->openMedia(url);
        return false;
    }
    QVariantMap parameters;
    for (const auto &[name, value] : QUrlQuery(url).queryItems(QUrl::FullyDecoded))
        parameters.insert(name, value);
    // As it was written: QUrl gives a host in small letters.
    appManager()->runApp(words.last().section('/', 2, 2).section('?', 0, 0), parameters);
    return true;
}

void Application::startLiveTV()
{
    liveTV()->startZuvadAR(false);
    // Without a service there is nothing to play.
    if (liveTV()->getPlayingService())
        liveTV()->play();
}

} // namespace velmo

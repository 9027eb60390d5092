/*
 * Keeps the time at which playback last started, driven by the media player manager's signals:
 * playing stores the wall clock's seconds, stopped clears them.
 */
#include "watchactions.h"

#include "application.h"
#include "mediaplayermanager.h"

#include <basekit/logger.h>
#include <basekit/wallclock.h>

#include <QNetworkReply>

namespace velmo {

WatchActions::WatchActions(QObject *parent) : QObject(parent)
{
    const MediaPlayerManager *manager = Application::instance()->mediaPlayerManager();
    connect(manager, &MediaPlayerManager::watchAction, this, &WatchActions::onWatchAction);
    connect(manager, &MediaPlayerManager::mediaStateChanged, this, &WatchActions::onMediaState);
}

void WatchActions::onMediaState(int state)
{
    // A state other than these two leaves the time untouched.
    if (state == MediaState::StoppedState)
        m_startTime = 0;
    else if (state == MediaState::PlayingState)
        m_startTime = WallClock::secsSinceEpoch();
}

void WatchActions::onPostReply()
{
    // sender() is null when the slot is called directly instead of through a signal.
    if (auto *reply = qobject_cast<QNetworkReply *>(sender()))
        reply->deleteLater();
    else
        logError() << "invalid reply";
}

} // namespace velmo

#include "moc_watchactions.cpp"

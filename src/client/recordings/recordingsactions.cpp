#include "recordingsactions.h"

#include "recordingsapi.h"
#include "video/mediaplayermanager.h"

#include <basekit/logger.h>
#include <kvtree/json.h>

namespace velmo {

RecordingsActions::RecordingsActions(MediaPlayerManager *player, QObject *parent)
    : QObject(parent), m_player(player)
{
    connect(player, &MediaPlayerManager::mediaStateChanged, this, &RecordingsActions::mediaStateChanged);
    connect(player, &MediaPlayerManager::positionChanged, this, &RecordingsActions::noteProgress);
    connect(&m_noteTimer, &QTimer::timeout, this, &RecordingsActions::noteProgress);
    m_noteTimer.setInterval(250);
}

void RecordingsActions::mediaStateChanged(int state)
{
    if (state == MediaState::StoppedState) {
        finish();
    } else if (state == MediaState::PlayingState && recordingInPlayer() != m_progress.recordingId) {
        finish();
        m_progress.recordingId = recordingInPlayer();
        if (!m_progress.recordingId.isEmpty())
            m_noteTimer.start();
    }
    noteProgress();
}

QString RecordingsActions::recordingInPlayer() const
{
    const MediaItem *item = m_player->mediaItem();
    return item->zuvadAR() ? item->recordingId() : QString();
}

void RecordingsActions::noteProgress()
{
    if (m_progress.recordingId.isEmpty() || recordingInPlayer() != m_progress.recordingId)
        return;
    const int watched = int(m_player->position() / 1000), total = int(m_player->duration() / 1000);
    // Asked last: any thread may stop the player meanwhile.
    if (m_player->mediaState() != MediaState::StoppedState)
        m_progress = {m_progress.recordingId, watched, total};
}

void RecordingsActions::finish()
{
    m_noteTimer.stop();
    report(std::exchange(m_progress, {}));
}

void RecordingsActions::report(const Progress &progress)
{
    if (progress.recordingId.isEmpty() || (progress.watched == 0 && progress.total == 0))
        return;
    json::Value body;
    if (progress.total > 0 && progress.total * 0.9 <= progress.watched)
        body.set("watched", true);
    body.set("watched_duration", progress.watched);

    const QString address = RecordingsApi::addressOf(progress.recordingId);
    logDebug() << "update watched_duration:" << address << "event" << json::FastWriter().write(body);
    RecordingsApi::post(address, body);
}

} // namespace velmo

#include "moc_recordingsactions.cpp"

/*
 * Downloads a WebVTT file to a fixed local path, parses it into cues and lets the interface step
 * through them. open() starts the download, fileDownloadComplete() fills the cues, and only then
 * do trickPlayStart() and trickPlaySeek() move the shared current index, which getCueUnit() reads.
 */
#include "trickplaymanager.h"

#include "application.h"
#include "http/filedownload.h"

#include <basekit/logger.h>

#include <QFile>
#include <QUrl>

#include <algorithm>

namespace velmo {

namespace {

constexpr char trackFile[] = "/tmp/webvttthumbs";

} // namespace

TrickPlayManager::TrickPlayManager(QObject *parent) : QObject(parent) {}

TrickPlayManager::~TrickPlayManager()
{
    close();
}

void TrickPlayManager::open(const QUrl &url)
{
    logDebug() << "url" << url;
    close();
    m_status = STATUS_DOWNLOADING;
    m_download = std::make_unique<FileDownload>(*Application::instance()->networkAccessManagerFactory(), url,
                                                trackFile, false, 0, false);
    connect(m_download.get(), &FileDownload::downloadComplete, this, &TrickPlayManager::fileDownloadComplete);
    m_download->start();
}

void TrickPlayManager::close()
{
    if (m_download) {
        // Disconnected before the abort, so that a completion signal from it cannot reach this
        // object.
        m_download->disconnect(this);
        if (m_status == STATUS_DOWNLOADING)
            m_download->abort();
        m_download.reset();
    }
    m_cues.clear();
    m_status = STATUS_NONE;
}

void TrickPlayManager::fileDownloadComplete(const QString &from, const QString &to, const QString &errMsg)
{
    logDebug() << "from" << QUrl(from) << "to" << to << "errMsg" << errMsg;
    // Failure is assumed first, so each early return leaves the error status behind.
    m_status = STATUS_ERROR;
    if (!errMsg.isEmpty())
        return;

    QFile file(trackFile);
    if (!file.open(QIODevice::ReadOnly)) {
        logError() << "open" << trackFile << "failed";
        return;
    }
    if (const auto cues = parseWebvtt(file)) {
        m_cues = *cues;
        m_current = 0;
        m_status = STATUS_READY;
        emit trickPlayReady();
    }
}

void TrickPlayManager::trickPlayStart(uint position)
{
    if (m_cues.isEmpty())
        return;
    // Both ends are inclusive, so a position on a shared border belongs to the earlier cue: with 0
    // to 5000 and 5000 to 10000, 5000 finds the first.
    const auto cue = std::find_if(m_cues.cbegin(), m_cues.cend(), [position](const CueUnit &cue) {
        return cue.startMs <= position && position <= cue.endMs;
    });
    if (cue == m_cues.cend()) {
        logError() << "current pos" << position << "not found";
        return;
    }
    m_current = int(cue - m_cues.cbegin());
    emit trickPlayThumbsReady();
}

void TrickPlayManager::trickPlaySeek(bool forward, int delta)
{
    if (m_cues.isEmpty())
        return;
    // Worked out in 64 bits, so a large delta cannot overflow before the clamp. With 10 cues, 5
    // forward from index 8 gives 13 and ends at 9.
    const qint64 target = forward ? qint64(m_current) + delta : qint64(m_current) - delta;
    m_current = int(std::clamp<qint64>(target, 0, m_cues.size() - 1));
    emit trickPlayThumbsReady();
    emit trickPlayPosChanged(position());
}

CueUnit TrickPlayManager::getCueUnit(int offset) const
{
    // An offset beyond either end yields a default CueUnit.
    return m_cues.value(m_current + offset);
}

} // namespace velmo

#include "moc_trickplaymanager.cpp"

/*
 * Gives the lists of recordings their address suffixes and the lookups that walk their rows. The
 * season list answers from the rows it holds at the moment, so its results change with each
 * listing. The live TV list also follows the live TV server: a signal from there moves its time
 * span and calls loadData(), and new rows are passed on to the programme factory.
 */
#include "recordingslists.h"

#include "application.h"
#include "livetv/guide/livetvprogramitemfactory.h"
#include "livetv/guide/livetvservercomm.h"

#include <basekit/qobjecthelper.h>
#include <basekit/wallclock.h>

#include <set>

namespace velmo {

QString RecordingsFilteredModel::endpointSuffix() const
{
    static const QHash<int, QString> paths = {
        {RecordingsModelMovie, "/movies"},
        {RecordingsModelSport, "/sports"},
        {RecordingsModelTVShow, "/tv_shows"},
        {RecordingsModelOther, "/other"},
    };
    // A type without an entry, such as RecordingsModelRecent, gives just "?".
    return paths.value(modelType()) + "?";
}

QString RecordingsShowSeasonModel::endpointSuffix() const
{
    return "/tv_show/" + QUrl::toPercentEncoding(m_showId) + "?";
}

QString RecordingsShowSeasonModel::showSeasons() const
{
    // The set sorts and drops duplicates, and prepending turns the order round: seasons 2, 10, 2,
    // 1 give "10,2,1".
    std::set<int> seasons;
    for (const RecordingItem *episode : recordings())
        seasons.insert(episode->fields().season);
    QStringList texts;
    for (const int season : seasons)
        texts.prepend(QString::number(season));
    return texts.join(',');
}

QVariantList RecordingsShowSeasonModel::getEpisodesOfSeason(int season) const
{
    QVariantList episodes;
    for (const RecordingItem *episode : recordings()) {
        if (episode->fields().season == season)
            episodes.append(QObjectHelper::qobject2qvariant(episode));
    }
    return episodes;
}

RecordingsLiveTvModel::RecordingsLiveTvModel(QObject *parent)
    : RecordingsModel(Rows::Recordings, RecordingsModelSortTimeDesc, parent)
{
    // endpointSuffix() only reads the span, so it has to be set from the start.
    resetTime();
    for (const auto signal : {&LiveTvServerComm::newData, &LiveTvServerComm::statusChanged}) {
        connect(Application::instance()->liveTvServerCommAgent(), signal, this,
                &RecordingsLiveTvModel::resetAndLoad);
    }
}

QString RecordingsLiveTvModel::endpointSuffix() const
{
    return QString("?from=%1&to=%2&status=future_ok,future_conflict,future_no_channel").arg(m_from).arg(m_to);
}

void RecordingsLiveTvModel::resetTime()
{
    const qint64 now = WallClock::secsSinceEpoch();
    m_from = quint32(now - 2 * 3600);
    m_to = quint32(now + 24 * 3600);
}

void RecordingsLiveTvModel::resetAndLoad()
{
    // statusChanged can also come when the server stops being ready, so the status is checked
    // here.
    if (Application::instance()->liveTvServerCommAgent()->status() != LiveTvServerComm::Ready)
        return;
    resetTime();
    loadData();
}

void RecordingsLiveTvModel::postObtainDataHook()
{
    LiveTvProgramItemFactory::setRecordingInfo(recordings());
}

} // namespace velmo

#include "moc_recordingslists.cpp"

/*
 * Keeps a list of one channel's coming programmes, in the order of their starts. A change of the
 * guide reloads the whole list, while an update only moves it forward and asks the database for
 * what comes after the last row. The update builds on the rows and the load time that a load has
 * left, so without rows it does nothing.
 */
#include "epgprogramsmodel.h"

#include "livetvdatabase.h"

#include <basekit/wallclock.h>

namespace velmo {

namespace {

constexpr qint64 day = 24 * 3600;

} // namespace

EPGProgramsModel::EPGProgramsModel(QObject *parent) : ProgramListModel(parent)
{
    connect(&m_guide, &GuideWatcher::changed, this, &EPGProgramsModel::obtainDataAsync);
}

void EPGProgramsModel::obtainDataAsync()
{
    if (obtainData())
        emit dataUpdated(true);
}

void EPGProgramsModel::updateDataAsync()
{
    if (updateData())
        emit dataUpdated(true);
}

bool EPGProgramsModel::obtainData()
{
    m_loadTime = WallClock::secsSinceEpoch();
    if (m_channelId.isEmpty())
        setPrograms({});
    else
        setPrograms(
            LiveTvDatabase::instance()->queryByChannelForPrograms(m_channelId, m_loadTime, m_loadTime + day));
    return rowCount() > 0;
}

bool EPGProgramsModel::updateData()
{
    if (rowCount() == 0)
        return false;
    const qint64 now = WallClock::secsSinceEpoch();
    int started = 0;
    // The query sorts by start, so those that have begun stand in front: with starts at 100, 200
    // and 300 and now at 200, two rows go.
    while (started < rowCount() && program(started).startTime <= now)
        ++started;
    if (started == 0)
        return true;
    removePrograms(0, started);

    const qint64 from = rowCount() > 0 ? program(rowCount() - 1).endTime : now;
    const qint64 span = rowCount() > 0 ? program(0).startTime - m_loadTime : day;
    appendPrograms(LiveTvDatabase::instance()->queryByChannelForPrograms(m_channelId, from, from + span));
    return true;
}

int EPGProgramsModel::getIndexByTime(const QDateTime &programTime) const
{
    for (int row = 0; row < rowCount(); ++row) {
        if (program(row).startTime >= programTime.toSecsSinceEpoch())
            return row;
    }
    return rowCount() - 1;
}

} // namespace velmo

#include "moc_epgprogramsmodel.cpp"

/*
 * Lists the filtered channels with what is on now and keeps the rows up to date. A load queries
 * the database once for all channels and rebuilds every row; GuideWatcher triggers the same load
 * when the guide changes. Between loads an alarm set to the earliest due time renews just the rows
 * whose programme has ended or begun.
 */
#include "epgchannelsmodel.h"

#include "application.h"
#include "livetv/channels/livetvchannelsdata.h"
#include "livetvdatabase.h"
#include "livetvprogramitemfactory.h"

#include <basekit/logger.h>
#include <basekit/wallclock.h>

namespace velmo {

EPGChannelsModel::EPGChannelsModel(QObject *parent) : QAbstractListModel(parent)
{
    connect(&m_guide, &GuideWatcher::changed, this, &EPGChannelsModel::obtainDataAsync);
    connect(&m_update, &QTimer::timeout, this, &EPGChannelsModel::onUpdateChannel);
}

QVariant EPGChannelsModel::data(const QModelIndex &index, int role) const
{
    // value() gives an empty row for an index out of range, so both branches return an invalid
    // QVariant. The split relies on every channel role being numbered below ProgramDbId.
    const Row row = m_rows.value(index.row());
    if (role < LiveTvProgramItem::ProgramDbId)
        return row.channel ? row.channel->data(role) : QVariant();
    return row.program ? row.program->data(role) : QVariant();
}

QHash<int, QByteArray> EPGChannelsModel::roleNames() const
{
    QHash<int, QByteArray> names = LiveTvChannelItem::roleNames();
    names.insert(LiveTvProgramItem::roleNames());
    return names;
}

QObject *EPGChannelsModel::get(int index, ItemType type) const
{
    if (m_rows.isEmpty())
        return nullptr;
    // With 10 rows, index -1 gives row 0 and 99 gives row 9. An empty list has to be handled
    // before this, as it has no last row.
    const Row &row = m_rows[qBound(0, index, m_rows.size() - 1)];
    if (type == ChannelType)
        return new LiveTvChannelItem(*row.channel);
    if (type == ProgramType)
        return row.program ? new LiveTvProgramItem(*row.program) : nullptr;
    logError() << "specified unknown type";
    return nullptr;
}

int EPGChannelsModel::getChannelIndexByVirtualId(const QString &virtualId) const
{
    for (int row = 0; row < rowCount(); ++row) {
        if (m_rows[row].channel->virtualId() == virtualId)
            return row;
    }
    return -1;
}

void EPGChannelsModel::setIsLoaded(bool loaded)
{
    // The signal is sent on each call, even when the value stays the same.
    m_isLoaded = loaded;
    emit isLoadedUpdated();
}

void EPGChannelsModel::obtainDataAsync()
{
    obtainData();
    emit dataUpdated();
}

bool EPGChannelsModel::obtainData()
{
    const LiveTvProgramInfos onNow = LiveTvDatabase::instance()->queryAllChannelsNow();
    beginResetModel();
    m_rows.clear();
    for (const auto &channel : Application::instance()->liveTVChannels()->getFilteredChannelsList()) {
        const Row row = rowOf(channel, onNow);
        // The filter applies to loads only: a row whose programme ends later stays in the list
        // without one until the next load.
        if (row.program || !m_filterEmpty)
            m_rows.append(row);
    }
    endResetModel();
    startTimerToChannelUpdate();
    setIsLoaded(true);
    return true;
}

EPGChannelsModel::Row EPGChannelsModel::rowOf(const LiveTvChannelItemPtr &channel,
                                              const LiveTvProgramInfos &onNow)
{
    for (const LiveTvProgramInfo &info : onNow) {
        if (info.channelId != channel->id())
            continue;
        const LiveTvProgramItemPtr program = LiveTvProgramItemFactory::get(info);
        // Should the same item come up again, the unique connection keeps its change from being
        // handled twice.
        connect(program.data(), &LiveTvProgramItem::recordingChanged, this, &EPGChannelsModel::itemChanged,
                Qt::UniqueConnection);
        return {channel, program, info.endTime};
    }
    // From the second before: the clock may have moved on since the question what is on now.
    return {
        channel, {}, LiveTvDatabase::instance()->nextStart(WallClock::secsSinceEpoch() - 1, channel->id())};
}

void EPGChannelsModel::startTimerToChannelUpdate()
{
    // Rows without a due time are passed over. With 18:30, 19:00 and none, the alarm is set to
    // 18:30; if no row has one, it isn't set here.
    std::optional<qint64> earliest;
    for (const Row &row : qAsConst(m_rows)) {
        if (row.due && (!earliest || row.due < earliest))
            earliest = row.due;
    }
    if (earliest)
        m_update.ringAt(*earliest);
}

// Most programmes end on the hour, so all that are due go together.
void EPGChannelsModel::onUpdateChannel()
{
    for (int number = 0; number < rowCount(); ++number) {
        Row &row = m_rows[number];
        // A time equal to now counts as due.
        if (!row.due || row.due > WallClock::secsSinceEpoch())
            continue;
        // Asks for this one channel only, and the new row brings its own next due time.
        row = rowOf(row.channel, LiveTvDatabase::instance()->queryByChannelNow(row.channel->id()));
        emit dataChanged(index(number), index(number));
    }
    startTimerToChannelUpdate();
}

void EPGChannelsModel::itemChanged()
{
    for (int row = 0; row < rowCount(); ++row) {
        // Compares object identity. An item that a row has since replaced matches nothing, so its
        // late signals change no row.
        if (m_rows[row].program == sender())
            emit dataChanged(index(row), index(row));
    }
}

} // namespace velmo

#include "moc_epgchannelsmodel.cpp"

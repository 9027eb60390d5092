/*
 * Serves rows from its own snapshot of the channel list, which only obtainData() replaces.
 */
#include "editchannelsmodel.h"

#include "application.h"
#include "livetvchannelsdata.h"
#include "rowcopy.h"

namespace velmo {

QVariant EditChannelsModel::data(const QModelIndex &index, int role) const
{
    // value() gives null for a row out of range, so an invalid index, whose row is -1, reads as an
    // invalid variant.
    const LiveTvChannelItemPtr channel = m_channels.value(index.row());
    return channel ? channel->data(role) : QVariant();
}

QObject *EditChannelsModel::get(int index) const
{
    return copyOfNearestRow(m_channels, index);
}

void EditChannelsModel::obtainData()
{
    beginResetModel();
    m_channels = Application::instance()->liveTVChannels()->getChannelsList();
    endResetModel();
    for (const LiveTvChannelItemPtr &channel : qAsConst(m_channels))
        logInfo() << "name - " << channel->name();
    emit dataUpdated();
}

} // namespace velmo

#include "moc_editchannelsmodel.cpp"

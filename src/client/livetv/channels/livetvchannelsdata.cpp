/*
 * Builds the channels into a local line-up of two indexes and two sorted lists, then swaps it in
 * whole under the lock, so a reader on another thread sees either the old line-up or the new one.
 * Look-ups hand out shared pointers, which keep an item alive after a rebuild has dropped it. The
 * methods for QML build on these look-ups and return property maps or copies. What is on now comes
 * from the guide database, not from the line-up.
 */
#include "livetvchannelsdata.h"

#include "application.h"
#include "livetv/guide/livetvdatabase.h"
#include "livetv/guide/livetvprogramitemfactory.h"
#include "settings/devicesettings.h"

#include <basekit/logger.h>
#include <basekit/qobjecthelper.h>
#include <basekit/versionutils.h>

#include <algorithm>
#include <mutex>

namespace velmo {

namespace {

QVariant propertiesOf(const LiveTvChannelItemPtr &channel)
{
    return channel ? QObjectHelper::qobject2qvariant(channel.data()) : QVariant();
}

} // namespace

bool compareChannels(const LiveTvChannelItemPtr &a, const LiveTvChannelItemPtr &b)
{
    return VersionUtils::compare(a->virtualId(), b->virtualId()) <= 0;
}

void LiveTvChannelsData::fillChannels()
{
    LineUp lineUp;
    for (const QVariant &entry : Application::instance()->deviceSettings()->channelsList()) {
        // The last reference may go on any thread; deleteLater() leaves the deletion to the thread
        // that the item belongs to.
        const LiveTvChannelItemPtr channel(new LiveTvChannelItem(entry.toMap()), &QObject::deleteLater);
        // Of two entries with the same number the later one wins in the indexes, while the lists
        // keep both.
        lineUp.byId[channel->id()] = channel;
        lineUp.byVirtualId[channel->virtualId()] = channel;
        lineUp.all.append(channel);
    }
    // Sorting needs a strict order, which compareChannels is only when it is turned round.
    std::stable_sort(lineUp.all.begin(), lineUp.all.end(),
                     [](const auto &a, const auto &b) { return !compareChannels(b, a); });
    for (const LiveTvChannelItemPtr &channel : qAsConst(lineUp.all)) {
        if (channel->isVisible())
            lineUp.visible.append(channel);
        // Hidden channels count here too.
        lineUp.hasRecordable |= channel->isRecordable();
    }

    {
        const std::lock_guard lock(m_lock);
        // The old line-up moves into the local variable and is released only after the lock. The
        // signals wait for the unlocking as well: a slot called directly may use the getters,
        // which take this same lock.
        std::swap(m_lineUp, lineUp);
    }
    emit hasRecordableChanged();
    emit dataChanged();
}

LiveTvChannelItemPtr LiveTvChannelsData::getChannelById(const QString &id) const
{
    const std::shared_lock lock(m_lock);
    return m_lineUp.byId.value(id);
}

LiveTvChannelItemPtr LiveTvChannelsData::getChannelByVirtualId(const QString &virtualId) const
{
    // Entries without a number are indexed under the empty string, and must not be found by it.
    if (virtualId.isEmpty())
        return {};
    const std::shared_lock lock(m_lock);
    return m_lineUp.byVirtualId.value(virtualId);
}

QList<LiveTvChannelItemPtr> LiveTvChannelsData::getChannelsList() const
{
    // The list is implicitly shared, so the copy is cheap and a later rebuild leaves the caller's
    // list as it was.
    const std::shared_lock lock(m_lock);
    return m_lineUp.all;
}

QList<LiveTvChannelItemPtr> LiveTvChannelsData::getFilteredChannelsList() const
{
    const std::shared_lock lock(m_lock);
    return m_lineUp.visible;
}

bool LiveTvChannelsData::hasRecordable() const
{
    const std::shared_lock lock(m_lock);
    return m_lineUp.hasRecordable;
}

LiveTvChannelItemPtr LiveTvChannelsData::getFirstMajorChannel() const
{
    LiveTvChannelItemPtr first = getFilteredChannelsList().value(0);
    if (first)
        logDebug() << "found first major channel" << first->virtualId();
    else
        logDebug() << "No major channel found";
    return first;
}

QVariant LiveTvChannelsData::getVarChannelByVirtualId(const QString &virtualId) const
{
    return propertiesOf(getChannelByVirtualId(virtualId));
}

QVariant LiveTvChannelsData::getVarChannelById(const QString &id) const
{
    return propertiesOf(getChannelById(id));
}

QVariant LiveTvChannelsData::getNextChannel(const QString &virtualId, ChannelDirection direction) const
{
    if (virtualId.isEmpty()) {
        logError() << "invalid current channal";
        return {};
    }
    const QList<LiveTvChannelItemPtr> visible = getFilteredChannelsList();
    const auto current = std::find_if(visible.begin(), visible.end(),
                                      [&](const auto &channel) { return channel->virtualId() == virtualId; });
    if (current == visible.end()) {
        logError() << "currentChannel was not found";
        return {};
    }
    const int step = direction == NextChannel ? 1 : direction == PreviousChannel ? -1 : 0;
    // Adding the size keeps the remainder from going negative. Among five channels, one back from
    // the first is (0 - 1 + 5) % 5 = 4, the last; one on from the last is (4 + 1 + 5) % 5 = 0.
    return propertiesOf(visible[(current - visible.begin() + step + visible.size()) % visible.size()]);
}

LiveTvProgramItemPtr LiveTvChannelsData::getCurrentProgramItemByChannelId(const QString &channelId) const
{
    const LiveTvProgramInfos onNow = LiveTvDatabase::instance()->queryByChannelNow(channelId);
    return onNow.isEmpty() ? nullptr : LiveTvProgramItemFactory::get(onNow.first());
}

QObject *LiveTvChannelsData::getCurrentProgramItemByChannelId_NEW(const QString &channelId) const
{
    const LiveTvProgramItemPtr program = getCurrentProgramItemByChannelId(channelId);
    // QML may delete what it is given, which must not happen to an item that shared pointers hold.
    return program ? new LiveTvProgramItem(*program) : nullptr;
}

} // namespace velmo

#include "moc_livetvchannelsdata.cpp"

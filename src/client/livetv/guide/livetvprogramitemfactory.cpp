/*
 * Holds the process-wide map of shared programme items and the recordings that mark them, both
 * behind one mutex. A request sweeps out ended items now and then, finds or makes the item and
 * brings it up to date with the caller's record. New recordings replace the old ones as a whole,
 * and then every item is marked again. That marking runs outside the lock, because its signals may
 * lead back here.
 */
#include "livetvprogramitemfactory.h"

#include <basekit/wallclock.h>

#include <QCoreApplication>
#include <QMap>

#include <mutex>

namespace velmo {

namespace {

using Key = std::tuple<QString, QString, qint64>;
using Recordings = QMap<std::pair<QString, qint64>, QSharedPointer<RecordingItem>>;

constexpr qint64 secondsBetweenSweeps = 600;

struct Cache {
    // Items are deleted through the event loop, so they must go before the application does.
    Cache() { qAddPostRoutine(LiveTvProgramItemFactory::clear); }

    void dropEndedItems();

    std::mutex mutex;
    // Sorted by id first, which the search by id alone relies on.
    QMap<Key, LiveTvProgramItemPtr> items;
    Recordings recordings;
    qint64 lastSweep = 0;
};

Cache &cache()
{
    static Cache cache;
    return cache;
}

// The caller must hold the mutex.
void Cache::dropEndedItems()
{
    const qint64 now = WallClock::secsSinceEpoch();
    // The absolute difference lets a sweep run also after the clock was set back by ten minutes or
    // more.
    if (qAbs(now - lastSweep) < secondsBetweenSweeps)
        return;
    lastSweep = now;
    for (auto item = items.begin(); item != items.end();) {
        if ((*item)->info().endTime < now) {
            // It comes back from the weak pointer only if somebody else holds it.
            const QWeakPointer weak(*item);
            item->reset();
            *item = weak.toStrongRef();
        }
        item = *item ? item + 1 : items.erase(item);
    }
}

Key keyOf(const LiveTvProgramInfo &info)
{
    return {info.programDbId, info.channelId, info.startTime};
}

/// Stations correct what they have announced.
bool tellsTheSame(const LiveTvProgramInfo &a, const LiveTvProgramInfo &b)
{
    const auto told = [](const LiveTvProgramInfo &info) {
        // Other differences, such as a new channel name or logo alone, do not cause a refill. The
        // end is treated apart, in get().
        return std::tie(info.channelVirtualId, info.title, info.synopsis, info.ratingTv);
    };
    return told(a) == told(b);
}

void mark(LiveTvProgramItem &item, const Recordings &recordings)
{
    const auto recording = recordings.value({item.info().channelId, item.info().startTime});
    // Without a recording the default fields go in, which wipes the marks of one that was
    // cancelled.
    const RecordingItem::Fields fields = recording ? recording->fields() : RecordingItem::Fields();
    item.setRecordingId(fields.recordingId);
    item.setRecordingStatus(fields.recordingStatus);
    item.setRecordingEndTime(fields.endTimeEpoch);
}

} // namespace

LiveTvProgramItemPtr LiveTvProgramItemFactory::get(const LiveTvProgramInfo &info)
{
    const std::lock_guard lock(cache().mutex);
    cache().dropEndedItems();

    // A missing key gets a null entry here, which the next lines fill through the reference.
    LiveTvProgramItemPtr &item = cache().items[keyOf(info)];
    if (!item) {
        // The last holder may let go on any thread; deleteLater leaves the deletion to the item's
        // own thread.
        item.reset(new LiveTvProgramItem(info), &QObject::deleteLater);
        // Nobody is connected to a new item yet, so its signals cannot reach a slot that would
        // wait for this lock.
        mark(*item, cache().recordings);
    }
    // A programme that overruns has a second row, and must not count as ended while that one lasts.
    const qint64 end = qMax(item->info().endTime, info.endTime);
    // Records straight from the database have no channelVirtualId and must not wipe the channel's
    // name and logo.
    if (!info.channelVirtualId.isEmpty() && !tellsTheSame(item->info(), info))
        item->fromLiveTvProgramInfo(info);
    // Filling has overwritten the end, so the later one is put back: with rows ending at 21:00 and
    // 21:15 it stays 21:15, whichever is asked for last.
    item->setEndTime(end);
    return item;
}

LiveTvProgramItemPtr LiveTvProgramItemFactory::find(const LiveTvProgramInfo &info)
{
    const std::lock_guard lock(cache().mutex);
    return cache().items.value(keyOf(info));
}

LiveTvProgramItemPtr LiveTvProgramItemFactory::get(const QString &programDbId)
{
    const std::lock_guard lock(cache().mutex);
    // The empty channel and the least start sort before any real key with this id. If the id is
    // missing, this lands on a later one or the end, hence the check.
    const auto first = cache().items.lowerBound({programDbId, {}, LLONG_MIN});
    return first != cache().items.end() && std::get<0>(first.key()) == programDbId ? *first : nullptr;
}

void LiveTvProgramItemFactory::clear()
{
    const std::lock_guard lock(cache().mutex);
    // Items held elsewhere live on but get no more marks, and get() makes new ones beside them.
    cache().items.clear();
    cache().recordings.clear();
}

void LiveTvProgramItemFactory::setRecordingInfo(const QList<RecordingItem *> &recordings)
{
    Recordings copies;
    for (const RecordingItem *recording : recordings) {
        const RecordingItem::Fields &fields = recording->fields();
        // Copies, so the caller's items may go. Of two with the same channel and start, the last
        // one counts.
        copies[{fields.channelId, fields.startTimeEpoch}] = QSharedPointer<RecordingItem>::create(fields);
    }
    {
        const std::lock_guard lock(cache().mutex);
        cache().recordings = copies;
    }
    // Takes the mutex itself, so the block above must have released it.
    setRecordingInfo();
}

void LiveTvProgramItemFactory::setRecordingInfo()
{
    std::unique_lock lock(cache().mutex);
    // The copied map also keeps the items alive while they are marked without the lock.
    const auto items = cache().items;
    const Recordings recordings = cache().recordings;
    lock.unlock();
    for (const LiveTvProgramItemPtr &item : items)
        mark(*item, recordings);
}

QSharedPointer<RecordingItem> LiveTvProgramItemFactory::recordingByChannelStart(const QString &channelId,
                                                                                qint64 start)
{
    const std::lock_guard lock(cache().mutex);
    return cache().recordings.value({channelId, start});
}

} // namespace velmo

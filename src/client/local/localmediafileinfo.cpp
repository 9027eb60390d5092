// How LocalMedia makes a media item of an entry.

#include "localmedia.h"

#include <basekit/logger.h>

#include <QPointer>

namespace velmo {

namespace {

// Takes over only what the server tells about a file. What identifies the entry, such as its name,
// path and object ID, stays as it was.
void copyServerInfo(const LocalSource &from, LocalSource &to)
{
    to.url = from.url;
    to.contentType = from.contentType;
    to.lastModified = from.lastModified;
    to.size = from.size;
    to.duration = from.duration;
    to.playable = from.playable;
}

} // namespace

LocalMedia::FileInfoRequest LocalMedia::requestFileInfo(QObject *source, const FileInfoReceiver &receiver)
{
    return readFileInfo(source, m_playerInfoWorker, receiver);
}

void LocalMedia::fillFileInfo(QObject *source, MediaItem *mediaItem)
{
    if (!mediaItem)
        return;
    // The key stays in the map until the item is destroyed, so each item is connected only once.
    // Removing it then drops the request, which keeps the receiver from writing to a dead item.
    if (!m_itemsToFill.contains(mediaItem))
        connect(mediaItem, &QObject::destroyed, this, [this](QObject *item) { m_itemsToFill.remove(item); });
    const FileInfoRequest request = readFileInfo(source, m_pageInfoWorker, [=](const MediaItem &item) {
        *mediaItem = item;
        emit fileInfoFilled(mediaItem);
    });
    // Replaces an earlier request for the same item and so withdraws it: a late answer for the old
    // entry can't overwrite the new one.
    m_itemsToFill.insert(mediaItem, request);
}

// An invalid source gets no answer at all: the receiver isn't called and the request is empty. For
// a stick the request is empty too, as the receiver has already run.
LocalMedia::FileInfoRequest LocalMedia::readFileInfo(QObject *source, Worker &worker,
                                                     const FileInfoReceiver &receiver)
{
    // The entry may be gone by the time the server answers, hence a pointer that turns null.
    const QPointer<LocalSource> file = qobject_cast<LocalSource *>(source);
    if (!file) {
        logError() << "invalid file, bailing out";
        return {};
    }
    if (file->type != LocalSource::SOURCE_TYPE_DLNA) {
        MediaItem item;
        item.setSourceType(LocalSource::SOURCE_TYPE_USB);
        item.setUrl(file->url);
        item.setTitle(file->name);
        receiver(item);
        return {};
    }

    // The worker's own. It has no URL, for the server may have moved since that was told.
    const LocalSourcePtr copy = LocalSource::create();
    copy->cloneFrom(*file);
    copy->mediaType = file->mediaType;
    copy->url.clear();
    const auto item = std::make_shared<MediaItem>();
    // The value means nothing; only the lifetime counts. Both callbacks hold weak references, so
    // the caller alone keeps the request alive.
    FileInfoRequest request = std::make_shared<bool>();
    worker.run(
        [this, copy = copy.get(), item = item.get(), wanted = std::weak_ptr(request)] {
            // Spares the server a question whose request was dropped while it waited in the queue.
            if (wanted.expired())
                return;
            m_dlna.fillFileInfo(copy->mountPoint, copy->objectId, m_mimeTypes, copy, *item);
            copy->url = m_mimeTypes.chooseBestUrl(copy);
            item->setUrl(copy->url);
        },
        [file, copy, item, receiver, wanted = std::weak_ptr(request)] {
            // Checked again, since the request may have been dropped while the server was
            // answering.
            if (wanted.expired())
                return;
            // Without a URL the entry keeps what it had, but the receiver is still told.
            if (file && !copy->url.isEmpty())
                copyServerInfo(*copy, *file);
            receiver(*item);
        });
    return request;
}

} // namespace velmo

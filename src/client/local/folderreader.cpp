/*
 * Lists one folder and turns what it finds into LocalSource entries. read() goes to the disk or to
 * the media server by the folder's type; both ways build their entries with makeEntry() and leave
 * the result in m_entries. There an empty list means an empty folder, while no list means that it
 * could not be read. The cancel flag is looked at between steps, so a call already running is not
 * cut short.
 */
#include "folderreader.h"

#include "dlna/dlna.h"
#include "localmedia.h"
#include "mediatypetable.h"

#include <basekit/filenamecodec.h>
#include <basekit/logger.h>

#include <QDirIterator>
#include <QThread>

namespace velmo {
namespace {

/// What Windows puts on every drive.
bool isForViewers(const QFileInfo &folder)
{
    return folder.fileName() != "System Volume Information" && folder.fileName() != "$RECYCLE.BIN";
}

} // namespace

FolderReader::FolderReader(const LocalSource &folder, Dlna &dlna, bool networkUp)
    : m_dlna(dlna), m_networkUp(networkUp)
{
    m_folder.cloneFrom(folder);
}

void FolderReader::read(const MediaTypeTable &types)
{
    if (!m_cancelled)
        m_entries = m_folder.type == LocalSource::SOURCE_TYPE_DLNA ? readDirDlna() : readDirLocal(types);
}

// Fills what both kinds of source share. The name is made readable for display, while the path
// keeps the name as it was found, so that it still leads to the file.
LocalSourcePtr FolderReader::makeEntry(const QString &name, bool isFolder,
                                       LocalSource::MediaType mediaType) const
{
    LocalSourcePtr entry = LocalSource::create();
    // Qt lets only the thread that an object lives in push it to another. The worker has just
    // created the entry, so the worker must hand it to the folder's thread here.
    entry->moveToThread(m_folder.thread());
    entry->type = m_folder.type;
    entry->typeText = m_folder.typeText;
    entry->mountPoint = m_folder.mountPoint;
    entry->name = FileNameCodec::readable(name);
    entry->path = m_folder.path + '/' + name;
    entry->isFolder = isFolder;
    entry->mediaType = mediaType;
    return entry;
}

std::optional<LocalSources> FolderReader::readDirLocal(const MediaTypeTable &types)
{
    QStringList patterns = m_folder.nameFilters;
    patterns.removeAll("");

    LocalSources entries;
    QDirIterator items(m_folder.path, patterns, QDir::AllEntries | QDir::NoDotAndDotDot);
    while (!m_cancelled && items.hasNext()) {
        items.next();
        const QFileInfo item = items.fileInfo();
        if (item.isDir() && !isForViewers(item))
            continue;
        // A folder has the unknown type too, which is why the test for leaving a file out asks for
        // isDir() first.
        const auto mediaType =
            item.isDir() ? LocalSource::MediaTypeUnknown : types.mediaTypeOf(item.fileName());
        if (!item.isDir() && mediaType == LocalSource::MediaTypeUnknown) {
            logDebug() << "filtering unplayable file" << item.fileName();
            ++m_unplayableFiles;
            continue;
        }
        const LocalSourcePtr entry = makeEntry(item.fileName(), item.isDir(), mediaType);
        entry->pathLabel = m_folder.pathLabel + '/' + entry->name;
        entry->setLocalUrl(entry->path);
        entry->lastModified = item.lastModified();
        entry->virtualUrl = LocalMedia::buildVirtualUrl(entry.get());
        entries.append(entry);
    }
    // A stick pulled out during the loop just ends it early. This check keeps such a partial list
    // from passing for the whole folder.
    if (!QFileInfo::exists(m_folder.path))
        return {};
    return entries;
}

std::optional<LocalSources> FolderReader::readDirDlna()
{
    constexpr int maxRetries = 5;
    constexpr int retryDelayMs = 500;

    if (!m_networkUp) {
        logInfo() << "network is down, ignoring the request";
        return {};
    }
    QList<DlnaFileInfo> records = m_dlna.browse(m_folder.mountPoint, m_folder.objectId);
    // Up to six calls in all, with at most 2.5 seconds of sleep between them. The sleep holds up
    // only the worker's thread.
    for (int retry = 0; retry < maxRetries && Dlna::lastBrowseError() != 0 && !m_cancelled; ++retry) {
        logError() << "failed to readDir, retrying in 500ms...";
        QThread::msleep(retryDelayMs);
        records = m_dlna.browse(m_folder.mountPoint, m_folder.objectId);
    }

    LocalSources entries;
    for (const DlnaFileInfo &record : qAsConst(records)) {
        // These are left out without being counted: for a server, the number of unplayable files
        // stays 0.
        if (record.title.startsWith('.') || record.title.startsWith(':'))
            continue;
        const LocalSourcePtr entry = makeEntry(record.title, record.isFolder, record.mediaType);
        entry->pathLabel = entry->path;
        entry->objectId = record.objectId;
        entry->virtualUrl = LocalMedia::buildVirtualUrl(entry.get());
        entries.append(entry);
    }
    // An error matters only if nothing was gathered; entries that did arrive are shown in spite of
    // it.
    if (entries.isEmpty() && Dlna::lastBrowseError() != 0)
        return {};
    return entries;
}

} // namespace velmo

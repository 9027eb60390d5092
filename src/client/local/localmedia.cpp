/*
 * Moves through folders by a stack and publishes the entries of the topmost one. chdir() and
 * chdirParent() change the stack and call readDir(), which shows the root from memory and has a
 * worker run a FolderReader for other folders. readDirDone() then takes the result back and ends
 * in showFiles() or reportError(). A set m_reader marks a read in progress and holds off further
 * moves. Entries are handed to views as bare pointers, so replaced ones are kept until
 * filesChanged() has been emitted.
 */
#include "localmedia.h"

#include "application.h"
#include "folderreader.h"
#include "localshortcut.h"
#include "network/networkmanager.h"
#include "settings/localsettings.h"
#include "video/playlist.h"

#include <basekit/logger.h>
#include <mountwatch/storagemanagermodel.h>

#include <QDir>

namespace velmo {
namespace {

LocalSourcePtr makeRoot()
{
    LocalSourcePtr root = LocalSource::create();
    root->path = root->pathLabel = "/";
    return root;
}

/// Whether the way to the folder is open, as far as the network decides that.
bool isReachable(const LocalSource &folder)
{
    return folder.type != LocalSource::SOURCE_TYPE_DLNA ||
           Application::instance()->networkManager()->readNetworkState();
}

int indexOf(const LocalSources &files, const std::function<bool(const LocalSource &)> &isWanted)
{
    const auto found =
        std::find_if(files.begin(), files.end(), [&](const auto &file) { return isWanted(*file); });
    return found == files.end() ? -1 : int(found - files.begin());
}

} // namespace

// The device signals are connected before discovery starts, so none is missed, and queued, so
// their slots run from this object's event loop. "Sources" is appended before the stored shortcuts
// because it has to be the first.
LocalMedia::LocalMedia(bool startDlna, QObject *parent)
    : QObject(parent),
      m_storage(new StorageManagerModel(this)),
      m_mimeTypes(MediaTypeTable::load(QDir::current().filePath("etc/mime.types"))),
      m_directoryStack{makeRoot()}
{
    connect(Application::instance()->localSettings(), &LocalSettings::dlnaDiscoverChanged, this,
            &LocalMedia::dlnaDiscoverChanged);
    connect(m_storage, &StorageManagerModel::partitionMounted, this, &LocalMedia::partitionMounted);
    connect(m_storage, &StorageManagerModel::partitionUnmounted, this, &LocalMedia::partitionUnmounted);
    connect(&m_dlna, &Dlna::deviceAdded, this, &LocalMedia::updateRootDirectory, Qt::QueuedConnection);
    connect(&m_dlna, &Dlna::deviceRemoved, this, &LocalMedia::dlnaDeviceRemoved, Qt::QueuedConnection);
    if (startDlna)
        m_dlna.start();
    updateRootDirectory();

    m_shortcuts.append(new LocalShortcut(tr("Sources"), {}, "/", this));
    m_shortcuts.first()->markAsSources();
    getLocalsettingsShortcuts();
}

// The running read is told to end before the server access that it may be using stops. The workers
// are declared last in the class, so they are destroyed before m_dlna and m_mimeTypes, which their
// jobs use.
LocalMedia::~LocalMedia()
{
    chdirCancel();
    m_dlna.stop();
}

void LocalMedia::chdir(QObject *source)
{
    const auto *entry = qobject_cast<LocalSource *>(source);
    if (!entry)
        return refuse("invalid directory, bailing out...");
    if (refusedWhileReading())
        return;
    logInfo() << "chdir to" << entry->path;
    if (!entry->isFolder)
        return refuse("directory is not really a directory, bailing out...");
    if (entry->path.isEmpty())
        return refuse("empty path, bailing out...");

    // The stack gets a copy, as the caller's object may be short-lived: gotoShortcut() passes a
    // local one.
    m_directoryStack.append(LocalSource::create());
    currentFolder().cloneFrom(*entry);
    readDir();
}

// Goes back to the folder entered before, which need not be the one above it on the disk. After
// the root, A and a shortcut to B, the parent of B is A.
void LocalMedia::chdirParent()
{
    if (m_directoryStack.size() < 2)
        return refuse("ERROR - cannot find parent directory");
    if (refusedWhileReading())
        return;

    m_directoryStack.removeLast();
    logInfo() << "chdirParent to " << currentFolder().path;
    readDir();
}

// Works during a read as well, since it cancels that first. The root's entries are already in
// memory, so no worker is needed, and an error not yet taken is dropped.
void LocalMedia::chdirRoot()
{
    chdirCancel();
    m_directoryStack = {makeRoot()};
    m_error = LocalMediaErrorNoError;
    showFiles(m_rootEntries);
}

// Clearing m_reader lets the next move start at once. The cancelled reader lives on in its
// completion callback, which then ignores it.
void LocalMedia::chdirCancel()
{
    if (m_reader)
        std::exchange(m_reader, nullptr)->cancel();
}

bool LocalMedia::refusedWhileReading() const
{
    if (m_reader)
        logWarning() << "previous chdir request in progress, ignoring...";
    return m_reader != nullptr;
}

void LocalMedia::refuse(const char *reason)
{
    logError() << reason;
    reportError(LocalMediaErrorInvalidDirectory);
}

// The error is stored before the signal, because receivers fetch it with takeError(), which also
// resets it.
void LocalMedia::reportError(LocalMediaError error)
{
    m_error = error;
    emit errorChanged();
}

// The old entries are added to m_replacedFiles, not assigned, since several reads may fail or be
// cancelled before showFiles() lets go of them.
void LocalMedia::readDir()
{
    m_replacedFiles += std::exchange(m_files, {});
    if (isAtRoot())
        return showFiles(sorted(m_rootEntries));

    const bool onServer = currentFolder().type == LocalSource::SOURCE_TYPE_DLNA;
    if (!onServer) {
        const QDir folder(currentFolder().path);
        if (!folder.exists())
            return reportError(LocalMediaErrorDirectoryNotExist);
        if (!folder.isReadable())
            return reportError(LocalMediaErrorDirectoryNotReadable);
    }
    // The job has only a bare pointer; the completion callback holds a share, so the reader
    // outlasts a chdirCancel() that drops m_reader.
    m_reader = std::make_shared<FolderReader>(currentFolder(), m_dlna, isReachable(currentFolder()));
    (onServer ? m_serverWorker : m_stickWorker)
        .run([this, reader = m_reader.get()] { reader->read(m_mimeTypes); },
             [this, reader = m_reader] { readDirDone(*reader); });
}

void LocalMedia::readDirDone(const FolderReader &reader)
{
    // This must come before the reset: after a cancel, m_reader may already belong to a newer
    // read.
    if (reader.isCancelled())
        return;
    m_reader.reset();
    m_unplayableFiles = reader.unplayableFiles();
    // The network is asked again, as it may have gone down since the read began.
    if (reader.entries() && isReachable(currentFolder()))
        showFiles(sorted(*reader.entries()));
    else
        reportError(LocalMediaErrorDirectoryNotExist);
}

void LocalMedia::showFiles(const LocalSources &files)
{
    // Both lists are swapped out before the signal, so a receiver already sees the new state. The
    // old entries are released only when this variable goes out of scope, after the direct
    // receivers have run.
    const LocalSources heldUntilViewsKnow =
        std::exchange(m_replacedFiles, {}) + std::exchange(m_files, files);
    emit filesChanged();
}

// Each name is lowered once, not at every comparison. Names compare character by character, so
// "Track10" comes before "track2"; equal keys may end up in either order. With a sort field of 16
// the order stays ascending, with 24 (16 + 8) it is reversed.
LocalSources LocalMedia::sorted(const LocalSources &files) const
{
    std::vector<std::pair<QString, LocalSourcePtr>> keyed;
    keyed.reserve(files.size());
    for (const LocalSourcePtr &file : files)
        keyed.emplace_back(file->name.toLower(), file);
    std::sort(keyed.begin(), keyed.end(), [](const auto &a, const auto &b) { return a.first < b.first; });

    LocalSources result;
    for (auto &[key, file] : keyed)
        result.append(std::move(file));
    if (m_sortField & SortTypeReversed)
        std::reverse(result.begin(), result.end());
    return result;
}

void LocalMedia::sort(SortType sortField)
{
    m_sortField = sortField;
    showFiles(sorted(m_files));
}

// The pointers stay owned by m_files; the caller must not delete them.
QList<QObject *> LocalMedia::ls() const
{
    QList<QObject *> files;
    files.reserve(m_files.size());
    for (const LocalSourcePtr &file : m_files)
        files.append(file.get());
    return files;
}

int LocalMedia::getFileIndexByName(const QString &name) const
{
    return indexOf(m_files, [&](const LocalSource &file) { return file.name == name; });
}

int LocalMedia::getFileIndex(const QString &virtualUrl, const QString &mountPoint) const
{
    return indexOf(m_files, [&](const LocalSource &file) {
        return file.virtualUrl == virtualUrl && file.mountPoint == mountPoint;
    });
}

// An object that is no Playlist is left alone. A playlist is cleared even if no entry has the
// wanted type.
void LocalMedia::fillPlaylistSources(int mediaType, QObject *_sourcePlaylist)
{
    auto *playlist = qobject_cast<Playlist *>(_sourcePlaylist);
    if (!playlist)
        return;
    // A receiver of the playlist's signals may change the folder.
    const LocalSources files = m_files;
    playlist->clear();
    for (const LocalSourcePtr &file : files) {
        if (file->mediaType == mediaType)
            playlist->append(file.get());
    }
}

} // namespace velmo

#include "moc_localmedia.cpp"

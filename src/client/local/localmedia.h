#pragma once

#include "dlna/dlna.h"
#include "localsource.h"
#include "mediatypetable.h"
#include "video/mediaitem.h"

#include <basekit/worker.h>

namespace velmo {

class FolderReader;
class LocalShortcut;
class StorageManagerModel;
struct Partition;

/// The media browser: a root that lists sticks and media servers, the folders entered from it, and the
/// user's shortcuts. Owned by Application; GUI thread only. Sticks and servers are read by workers.
/// An entry that a view was given lives at least until the next filesChanged() has been delivered.
class LocalMedia : public QObject {
    Q_OBJECT
    Q_PROPERTY(QList<QObject *> shortcuts READ shortcuts NOTIFY shortcutsChanged)
    Q_PROPERTY(QObject *directory READ directory WRITE chdir)
    Q_PROPERTY(LocalMediaError error READ takeError NOTIFY errorChanged)
    Q_PROPERTY(QList<QObject *> files READ ls NOTIFY filesChanged)
    Q_PROPERTY(int unplayableFiles READ unplayableFiles NOTIFY filesChanged)
    Q_PROPERTY(QString nameFilters READ nameFilters WRITE setNameFilters)
    Q_PROPERTY(SortType sortField READ sortField WRITE setSortField)

public:
    enum LocalMediaError {
        LocalMediaErrorNoError,
        LocalMediaErrorInvalidDirectory,
        LocalMediaErrorDirectoryNotExist,
        LocalMediaErrorDirectoryNotReadable,
        LocalMediaErrorDirectoryNoLongerAvailable,
    };
    Q_ENUM(LocalMediaError)
    /// Only the bit SortTypeReversed counts: the order is always by name, whatever its case.
    enum SortType : int {
        SortTypeName = 0,
        SortTypeDate = 1,
        SortTypeSize = 2,
        SortTypeReversed = 8,
        SortTypeIgnoreCase = 16
    };
    Q_ENUM(SortType)

    explicit LocalMedia(bool startDlna, QObject *parent = nullptr);
    ~LocalMedia() override;

    Dlna *getDlna() { return &m_dlna; }

    /// The text by which a shortcut or a playlist finds an entry again.
    static QString buildVirtualUrl(const LocalSource *source);
    static bool resolveUrl(const QString &virtualUrl, LocalSource *source);

    // Entering a folder ends with filesChanged() or errorChanged(); one that can't be read stays the current
    // folder until it is left. While a folder is read, only chdirRoot() and chdirCancel() are heard.
    void chdir(QObject *source);
    Q_INVOKABLE void chdirParent();
    Q_INVOKABLE void chdirRoot();
    /// Drops the running read without a signal. Its folder stays the current one, and may be left at once.
    Q_INVOKABLE void chdirCancel();
    Q_INVOKABLE void gotoShortcut(const QString &shortcutVirtualUrl, const QString &shortcutPath,
                                  const QString &shortcutName);

    QObject *directory() const { return &currentFolder(); }
    /// The current folder's entries; none while it is read.
    QList<QObject *> ls() const;
    /// How many files the folder on a stick holds beside them.
    int unplayableFiles() const { return m_unplayableFiles; }
    Q_INVOKABLE int getFileIndexByName(const QString &name) const;
    /// Tells entries of one name apart: a server may list several songs, and the sources several drives.
    Q_INVOKABLE int getFileIndex(const QString &virtualUrl, const QString &mountPoint) const;
    /// Only the first reader after errorChanged() sees the error.
    LocalMediaError takeError() { return std::exchange(m_error, LocalMediaErrorNoError); }

    SortType sortField() const { return m_sortField; }
    void setSortField(SortType sortField) { m_sortField = sortField; }
    /// Sets the order and applies it to the entries shown.
    Q_INVOKABLE void sort(SortType sortField);
    /// Patterns separated by blanks, for the next time that the current folder is read.
    QString nameFilters() const { return currentFolder().nameFilters.join(' '); }
    void setNameFilters(const QString &text) { currentFolder().nameFilters = text.split(' '); }

    /// Dropping it withdraws the request.
    using FileInfoRequest = std::shared_ptr<void>;
    using FileInfoReceiver = std::function<void(const MediaItem &)>;
    /// Makes the item that plays an entry: for a stick before it returns, for a server when that has
    /// answered. The item has no URL if the server has failed to.
    [[nodiscard]] FileInfoRequest requestFileInfo(QObject *source, const FileInfoReceiver &receiver);
    /// The same for the interface, which asks for many pictures at once; fileInfoFilled() follows.
    Q_INVOKABLE void fillFileInfo(QObject *source, velmo::MediaItem *mediaItem);
    /// Refills a Playlist with the current folder's entries of one LocalSource::MediaType.
    Q_INVOKABLE void fillPlaylistSources(int mediaType, QObject *_sourcePlaylist);

    /// "Sources", which stands for the root, and then the user's own.
    QList<QObject *> shortcuts() const;
    Q_INVOKABLE bool addShortcut(QObject *source);
    Q_INVOKABLE bool removeShortcut(const QString &name);

signals:
    void shortcutsChanged();
    void filesChanged();
    void errorChanged();
    void fileInfoFilled(velmo::MediaItem *mediaItem);

private:
    LocalSource &currentFolder() const { return *m_directoryStack.last(); }
    bool isAtRoot() const { return currentFolder().path == "/"; }
    bool refusedWhileReading() const;
    void readDir();
    void readDirDone(const FolderReader &reader);
    LocalSources sorted(const LocalSources &files) const;
    void showFiles(const LocalSources &files);
    void refuse(const char *reason);
    void reportError(LocalMediaError error);

    FileInfoRequest readFileInfo(QObject *source, Worker &worker, const FileInfoReceiver &receiver);

    void updateRootDirectory();
    LocalSources usbSources() const;
    LocalSources dlnaSources() const;
    void partitionMounted(const Partition &partition);
    void partitionUnmounted(const Partition &partition);
    void dlnaDeviceRemoved(const QString &udn);
    void dlnaDiscoverChanged();
    void sourceRemoved(bool holdsCurrentFolder);

    void getLocalsettingsShortcuts();
    void setLocalsettingsShortcuts();

    StorageManagerModel *m_storage;
    Dlna m_dlna;
    const MediaTypeTable m_mimeTypes;
    QList<LocalShortcut *> m_shortcuts;

    /// The root first, the current folder last.
    LocalSources m_directoryStack;
    LocalSources m_rootEntries;
    LocalSources m_files;
    int m_unplayableFiles = 0;
    /// Entries that are no longer listed, while a view may still show them.
    LocalSources m_replacedFiles;
    SortType m_sortField = SortTypeIgnoreCase;
    LocalMediaError m_error = LocalMediaErrorNoError;

    /// Set while the current folder is read.
    std::shared_ptr<FolderReader> m_reader;
    QHash<const QObject *, FileInfoRequest> m_itemsToFill;

    // Apart, so that a stick never waits for a server, nor a film for the pictures of a page.
    Worker m_stickWorker{this};
    Worker m_serverWorker{this};
    Worker m_playerInfoWorker{this};
    Worker m_pageInfoWorker{this};
};

} // namespace velmo

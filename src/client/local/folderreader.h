#pragma once

#include "localsource.h"

#include <atomic>
#include <optional>

namespace velmo {

class Dlna;
class MediaTypeTable;

/// One reading of one folder, on a stick or a media server. Made on the GUI thread, with its own copy of
/// the folder; read() runs on a worker's thread.
class FolderReader {
public:
    FolderReader(const LocalSource &folder, Dlna &dlna, bool networkUp);

    void read(const MediaTypeTable &types);
    /// After read(): the subfolders and playable files in no order, as objects of the GUI thread. Nothing
    /// when the folder is out of reach, or went away meanwhile.
    const std::optional<LocalSources> &entries() const { return m_entries; }
    /// How many files it has left out, since nothing here can play them.
    int unplayableFiles() const { return m_unplayableFiles; }

    /// Makes read() end soon, with a result of no use.
    void cancel() { m_cancelled = true; }
    bool isCancelled() const { return m_cancelled; }

private:
    std::optional<LocalSources> readDirLocal(const MediaTypeTable &types);
    std::optional<LocalSources> readDirDlna();
    LocalSourcePtr makeEntry(const QString &name, bool isFolder, LocalSource::MediaType mediaType) const;

    LocalSource m_folder;
    Dlna &m_dlna;
    const bool m_networkUp;
    std::atomic<bool> m_cancelled{false};
    std::optional<LocalSources> m_entries;
    int m_unplayableFiles = 0;
};

} // namespace velmo

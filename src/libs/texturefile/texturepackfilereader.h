#pragma once

#include "texturepackfile.h"

#include <QFile>
#include <QHash>
#include <QMutex>

namespace velmo {

/// Keeps the table of a texture pack in memory and reads single frames on demand. Between open() and
/// close() any thread may find and load.
class TexturePackFileReader {
public:
    bool open(const QString &path);
    bool isOpen() const { return m_file.isOpen(); }
    void close();

    /// Null when no image has exactly this name; valid until the reader is closed.
    const TexturePackImageInfo *find(const QString &name) const { return m_index.value(name); }
    const std::vector<TexturePackImageInfo> &files() const { return m_table.images; }

    /// Fills the buffer, which must hold the frame's unpacked size, with its pixels.
    bool load(const TexturePackImageFrameInfo &frame, unsigned char *buffer);

private:
    bool readTable();
    QByteArray readStored(const TexturePackImageFrameInfo &frame);

    QMutex m_fileMutex;
    QFile m_file;
    TexturePackFile m_table;
    QHash<QString, const TexturePackImageInfo *> m_index;
};

} // namespace velmo

#pragma once

/// The table at the start of a texture pack, which the pixels of its images follow. In the file all
/// numbers are little-endian and the fields stand in the order of these records, without gaps.

#include <QByteArray>

#include <vector>

class QDataStream;

namespace velmo {

struct TexturePackImageFrameInfo {
    /// The format of premultiplied ARGB pixels; with any other the pixels are opaque.
    static constexpr quint32 formatWithAlpha = 1024;

    static constexpr quint64 headerSize() { return 48; }

    quint32 width = 0;
    quint32 height = 0;
    quint32 format = 0;
    /// Raw pixels when both sizes are equal, else one FastLZ block.
    quint64 packedSize = 0;
    quint64 unpackedSize = 0;
    quint32 reserved1 = 0;
    /// From the start of the file.
    quint64 offset = 0;
    quint32 reserved2 = 0;
    quint32 reserved3 = 0;
};

struct TexturePackImageInfo {
    static constexpr int longestPath = 255;

    /// Takes a name in Latin-1, and cuts it to fit.
    void setPath(const QByteArray &name);
    quint64 headerSize() const { return 264 + TexturePackImageFrameInfo::headerSize() * frames.size(); }

    char path[longestPath + 1] = {};
    quint32 reserved = 0;
    std::vector<TexturePackImageFrameInfo> frames;
};

struct TexturePackFile {
    quint64 headerSize() const;
    /// False when the stream holds no pack of our version. A table that is cut off is read up to the
    /// record in which it ends, so that headerSize() exceeds what the stream had.
    bool read(QDataStream &stream);
    void write(QDataStream &stream) const;

    std::vector<TexturePackImageInfo> images;
};

} // namespace velmo

#include "texturepackwriter.h"

#include "fastlz.h"
#include "texturepackfile.h"

#include <QDataStream>

#include <algorithm>

namespace velmo {

namespace {

static_assert(Q_BYTE_ORDER == Q_LITTLE_ENDIAN, "the file holds pixels as a QImage does on this machine");

/// Pictures known to be opaque are drawn faster.
bool isOpaque(const QImage &image)
{
    const auto *pixels = reinterpret_cast<const QRgb *>(image.constBits());
    return std::all_of(pixels, pixels + image.width() * image.height(),
                       [](QRgb pixel) { return qAlpha(pixel) == 255; });
}

} // namespace

QByteArray packTextures(const QMap<QByteArray, QImage> &images)
{
    TexturePackFile table;
    QByteArray frames;
    for (auto entry = images.begin(); entry != images.end(); ++entry) {
        const QImage image = entry->convertToFormat(QImage::Format_ARGB32_Premultiplied);
        const QByteArray pixels(reinterpret_cast<const char *>(image.constBits()), int(image.sizeInBytes()));
        const QByteArray compressed = fastlz_compress(pixels);
        const QByteArray &stored = compressed.size() < pixels.size() ? compressed : pixels;

        TexturePackImageInfo &record = table.images.emplace_back();
        record.setPath(entry.key());
        TexturePackImageFrameInfo &frame = record.frames.emplace_back();
        frame.width = quint32(image.width());
        frame.height = quint32(image.height());
        frame.format = isOpaque(image) ? 0 : TexturePackImageFrameInfo::formatWithAlpha;
        frame.packedSize = quint64(stored.size());
        frame.unpackedSize = quint64(pixels.size());
        frame.offset = quint64(frames.size());
        frames += stored;
    }

    const quint64 tableSize = table.headerSize();
    for (TexturePackImageInfo &record : table.images)
        record.frames.front().offset += tableSize;

    QByteArray header;
    QDataStream stream(&header, QIODevice::WriteOnly);
    table.write(stream);
    return header + frames;
}

} // namespace velmo

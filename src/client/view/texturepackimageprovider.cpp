/*
 * Looks a name up in the texture pack and unpacks the entry's first frame straight into a new
 * image. An unknown name, an unsuitable frame or a failed load yields a null image.
 */
#include "texturepackimageprovider.h"

#include <basekit/logger.h>
#include <texturefile/texturepackfilereader.h>

namespace velmo {

namespace {

// Keeps the casts to int exact and the pixel data small enough for one: 8192 x 8192 x 4 is
// 268435456 bytes.
constexpr quint32 longestSide = 8192;

/// Null unless the frame's pixels fill it exactly.
QImage imageFor(const TexturePackImageFrameInfo &frame)
{
    // The loader later writes through a bare pointer, so the size must match beforehand: 256 x 128
    // pixels take 131072 bytes.
    if (frame.width > longestSide || frame.height > longestSide ||
        frame.unpackedSize != quint64(frame.width) * frame.height * sizeof(QRgb))
        return {};
    const bool hasAlpha = frame.format == TexturePackImageFrameInfo::formatWithAlpha;
    return QImage(int(frame.width), int(frame.height),
                  hasAlpha ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
}

} // namespace

TexturePackImageProvider::TexturePackImageProvider(TexturePackFileReader *reader)
    : QQuickImageProvider(Image), m_reader(reader)
{
}

QImage TexturePackImageProvider::requestImage(const QString &id, QSize *size, const QSize &)
{
    const TexturePackImageInfo *info = m_reader->find(QString::fromLatin1(id.toLatin1().constData()));
    if (!info || info->frames.empty())
        return {};

    QImage image = imageFor(info->frames.front());
    if (image.isNull() || !m_reader->load(info->frames.front(), image.bits())) {
        logError() << "Error loading texture" << id;
        return {};
    }
    if (size)
        *size = image.size();
    return image;
}

} // namespace velmo

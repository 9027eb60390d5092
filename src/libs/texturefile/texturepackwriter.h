#pragma once

#include <QImage>
#include <QMap>

namespace velmo {

/// The content of a texture pack with one frame for each image, compressed where that makes it smaller.
/// The names are Latin-1, of at most 255 characters.
QByteArray packTextures(const QMap<QByteArray, QImage> &images);

} // namespace velmo

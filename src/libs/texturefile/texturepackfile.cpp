#include "texturepackfile.h"

#include <QDataStream>

#include <cstring>

namespace velmo {

namespace {

constexpr char magicAndVersion[] = {'X', 'B', 'T', 'F', '2'};

} // namespace

void TexturePackImageInfo::setPath(const QByteArray &name)
{
    std::memset(path, 0, sizeof path);
    std::memcpy(path, name.constData(), size_t(qMin(name.size(), longestPath)));
}

quint64 TexturePackFile::headerSize() const
{
    quint64 size = sizeof magicAndVersion + sizeof(quint32);
    for (const TexturePackImageInfo &image : images)
        size += image.headerSize();
    return size;
}

bool TexturePackFile::read(QDataStream &stream)
{
    stream.setByteOrder(QDataStream::LittleEndian);
    char start[sizeof magicAndVersion] = {};
    stream.readRawData(start, sizeof start);
    if (std::memcmp(start, magicAndVersion, sizeof start) != 0)
        return false;

    // The end of the stream stops the loops, whatever the counts claim.
    const auto goesOn = [&stream] { return stream.status() == QDataStream::Ok; };
    quint32 imageCount = 0;
    stream >> imageCount;
    while (images.size() < imageCount && goesOn()) {
        TexturePackImageInfo &image = images.emplace_back();
        stream.readRawData(image.path, sizeof image.path);
        image.path[TexturePackImageInfo::longestPath] = '\0';
        quint32 frameCount = 0;
        stream >> image.reserved >> frameCount;
        while (image.frames.size() < frameCount && goesOn()) {
            TexturePackImageFrameInfo &frame = image.frames.emplace_back();
            stream >> frame.width >> frame.height >> frame.format >> frame.packedSize >> frame.unpackedSize >>
                frame.reserved1 >> frame.offset >> frame.reserved2 >> frame.reserved3;
        }
    }
    return true;
}

void TexturePackFile::write(QDataStream &stream) const
{
    stream.setByteOrder(QDataStream::LittleEndian);
    stream.writeRawData(magicAndVersion, sizeof magicAndVersion);
    stream << quint32(images.size());
    for (const TexturePackImageInfo &image : images) {
        stream.writeRawData(image.path, sizeof image.path);
        stream << image.reserved << quint32(image.frames.size());
        for (const TexturePackImageFrameInfo &frame : image.frames)
            stream << frame.width << frame.height << frame.format << frame.packedSize << frame.unpackedSize
                   << frame.reserved1 << frame.offset << frame.reserved2 << frame.reserved3;
    }
}

} // namespace velmo

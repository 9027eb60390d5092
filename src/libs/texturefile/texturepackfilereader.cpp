#include "texturepackfilereader.h"

#include "fastlz.h"

#include <basekit/logger.h>

#include <QDataStream>

#include <cstring>

namespace velmo {

namespace {

constexpr quint64 largestFrame = 1 << 30;

} // namespace

bool TexturePackFileReader::open(const QString &path)
{
    close();
    m_file.setFileName(path);
    if (!m_file.open(QIODevice::ReadOnly) || !readTable()) {
        close();
        return false;
    }
    for (const TexturePackImageInfo &image : m_table.images)
        m_index.insert(QString::fromLatin1(image.path), &image);
    logDebug() << "Loaded" << m_table.images.size() << "textures from texture pack" << path;
    return true;
}

bool TexturePackFileReader::readTable()
{
    QDataStream stream(&m_file);
    if (!m_table.read(stream))
        return false;
    if (m_table.headerSize() != quint64(m_file.pos())) {
        logWarning() << "Expected header size" << m_table.headerSize() << "!= actual size" << m_file.pos();
        return false;
    }
    return true;
}

void TexturePackFileReader::close()
{
    m_file.close();
    m_index.clear();
    m_table = {};
}

bool TexturePackFileReader::load(const TexturePackImageFrameInfo &frame, unsigned char *buffer)
{
    if (!isOpen() || frame.packedSize > largestFrame || frame.unpackedSize > largestFrame)
        return false;
    const QByteArray stored = readStored(frame);
    if (quint64(stored.size()) != frame.packedSize)
        return false;

    if (frame.packedSize == frame.unpackedSize) {
        std::memcpy(buffer, stored.constData(), frame.unpackedSize);
        return true;
    }
    const int length = fastlz_decompress(stored.constData(), stored.size(), buffer, int(frame.unpackedSize));
    if (length == 0) {
        logError() << "Error calling fastlz_decompress";
        return false;
    }
    if (quint64(length) != frame.unpackedSize) {
        logError() << "Uncompressed buffer does not match expected size";
        return false;
    }
    return true;
}

QByteArray TexturePackFileReader::readStored(const TexturePackImageFrameInfo &frame)
{
    const QMutexLocker lock(&m_fileMutex);
    const auto fileSize = quint64(m_file.size());
    if (frame.offset > fileSize || frame.packedSize > fileSize - frame.offset ||
        !m_file.seek(qint64(frame.offset)))
        return {};
    return m_file.read(qint64(frame.packedSize));
}

} // namespace velmo

/*
 * Builds WAV data from the inside out: chunks are joined by the caller and then wrapped by wav, so
 * a test can leave out, reorder or damage a part.
 */
#pragma once

/// WAV files put together byte by byte.

#include <QByteArray>
#include <QtEndian>

namespace velmo::test {

template <typename T>
QByteArray littleEndian(T value)
{
    QByteArray bytes(sizeof value, 0);
    qToLittleEndian(value, bytes.data());
    return bytes;
}

inline QByteArray chunk(const char *id, const QByteArray &content)
{
    // The size covers the content alone, and no padding follows odd content.
    return id + littleEndian<quint32>(content.size()) + content;
}

/// Of 16-bit samples.
inline QByteArray formatChunk(quint16 channels = 2, quint32 rate = 44100, quint16 code = 1, int extension = 0)
{
    // The six zero bytes fill the byte rate and block size.
    return chunk("fmt ", littleEndian(code) + littleEndian(channels) + littleEndian(rate) + QByteArray(6, 0) +
                             littleEndian<quint16>(16) + QByteArray(extension, 'x'));
}

inline QByteArray wav(const QByteArray &chunks)
{
    return chunk("RIFF", "WAVE" + chunks);
}

} // namespace velmo::test

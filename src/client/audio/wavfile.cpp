/*
 * Turns a sound file into samples with their format. A RIFF file is read in order: the fixed
 * header, the rest of the format chunk, then chunk after chunk until "data". The file's position
 * carries the state between these steps, so they can't be reordered. Any other file is taken as
 * raw samples, and a failure gives an empty optional.
 */
#include "wavfile.h"

#include <basekit/logger.h>

#include <QFile>
#include <QtEndian>

namespace velmo {

namespace {

constexpr quint32 maxDataSize = 1024 * 1024;
// 12 bytes of RIFF header, 8 of chunk header and the 16 that format chunks have in common. The
// offsets used in readWAV() count from the start of the file.
constexpr int headerSize = 36;
constexpr int formatChunkStart = 12;
constexpr int chunkHeaderSize = 8;

template <typename T>
T numberAt(const QByteArray &bytes, int offset)
{
    return qFromLittleEndian<T>(bytes.constData() + offset);
}

/// Leaves the file behind the format chunk, or behind its common part when the rest is not understood.
void skipFormatExtension(QFile &file, quint32 size, quint16 code)
{
    constexpr quint16 pcm = 1;
    constexpr quint16 extensible = 0xFFFE;
    // The common part is the whole chunk here, and reading the header has already passed it.
    if (size == 16)
        return;
    // The seek is absolute: a chunk of 40 bytes ends at 12 + 8 + 40 = 60.
    if (code == pcm || (code == extensible && size == 40))
        file.seek(qint64(formatChunkStart + chunkHeaderSize) + size);
    else
        logError() << "Not PCM data in WAV file. headerLen =" << size << "Format" << code;
}

/// The size of the "data" chunk, at whose start the file then stands.
std::optional<quint32> findDataChunk(QFile &file)
{
    for (;;) {
        const QByteArray header = file.read(chunkHeaderSize);
        // Too few bytes for another chunk header: the file has ended without a "data" chunk.
        if (header.size() < chunkHeaderSize)
            return std::nullopt;
        const auto size = numberAt<quint32>(header, 4);
        if (header.startsWith("data"))
            return size;
        // Skips the body of a chunk of another kind; the position is already behind its header.
        if (!file.seek(file.pos() + size))
            return std::nullopt;
        // An odd chunk is padded with a zero, which some writers leave out.
        if (size % 2 && file.peek(1) == QByteArray(1, '\0'))
            file.skip(1);
    }
}

} // namespace

std::optional<AudioPlayer::SampleData> readWAV(const QString &fileName)
{
    if (fileName.isEmpty()) {
        logError() << "file name is empty";
        return std::nullopt;
    }
    QFile file(fileName);
    if (!file.open(QIODevice::ReadOnly)) {
        logInfo() << "unable to open audio file" << fileName;
        return std::nullopt;
    }

    AudioPlayer::SampleData sample;
    // peek() leaves the position at the start, so a raw file keeps its first four bytes.
    if (file.peek(4) != "RIFF") {
        logInfo() << "RAW data file detected.\n";
        sample.data = file.read(maxDataSize);
        // Keeps whole frames of the default format, two channels of 2 bytes each: 10 bytes become
        // 8.
        sample.data.chop(sample.data.size() % 4);
        return sample;
    }

    // Padding a short file with zeros keeps each numberAt() below within the array.
    const QByteArray header = file.read(headerSize).leftJustified(headerSize, '\0');
    if (header.mid(8, 4) != "WAVE") {
        logError() << "Not a WAV file.";
        return std::nullopt;
    }
    skipFormatExtension(file, numberAt<quint32>(header, 16), numberAt<quint16>(header, 20));

    const std::optional<quint32> size = findDataChunk(file);
    if (!size) {
        logError() << "No 'data' chunk found in WAV file";
        return std::nullopt;
    }
    const auto channels = numberAt<quint16>(header, 22);
    if (channels > 2) {
        logError() << "Invalid number of channels" << channels << "specified";
        return std::nullopt;
    }
    // Checked before the read, since a 32-bit size from the file could ask for up to 4 GiB.
    if (*size > maxDataSize) {
        logError() << "wav data is too big to fit in memory:" << *size;
        return std::nullopt;
    }
    sample.data = file.read(*size);
    // A file cut off within its samples is refused, not played in part.
    if (quint32(sample.data.size()) < *size) {
        logError() << "error reading wav data. requested:" << *size << "actual:" << sample.data.size();
        return std::nullopt;
    }

    sample.settings.sampleRate = numberAt<qint32>(header, 24);
    sample.settings.sampleSize = numberAt<quint16>(header, 34);
    sample.settings.stereo = channels == 2;
    logInfo() << "file settings:"
              << "sample rate:" << sample.settings.sampleRate << "sample size:" << sample.settings.sampleSize
              << "stereo:" << sample.settings.stereo << "data len:" << sample.data.size();
    return sample;
}

} // namespace velmo

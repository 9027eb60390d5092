/*
 * Records sound frames as a WAV file whose header is rewritten after each block, so the file can
 * be read while it grows. The first block that reaches past the start is lined up with it by its
 * time; later ones are simply appended, whatever their time.
 */
#include "avhost/wavfile.h"

namespace velmo::nexus {

namespace {

// Written to the file as it lies in memory: 44 bytes without padding, in the little-endian order
// that WAV wants.
struct Header {
    char riff[4] = {'R', 'I', 'F', 'F'};
    uint32_t riffSize = 0;
    char waveFormat[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
    uint32_t formatSize = 16;
    uint16_t pcm = 1;
    uint16_t channels = 2;
    uint32_t rate = soundRate;
    uint32_t bytesPerSecond = soundRate * sizeof(SoundFrame);
    uint16_t frameSize = sizeof(SoundFrame);
    uint16_t bits = 16;
    char data[4] = {'d', 'a', 't', 'a'};
    uint32_t dataSize = 0;
};

constexpr uint32_t largest = INT32_MAX;

} // namespace

std::unique_ptr<WavFile> WavFile::create(const std::string &path, Instant start)
{
    auto wav = std::make_unique<WavFile>();
    wav->m_start = start;
    wav->m_file.open(path, std::ios::binary);
    wav->writeHeader();
    return wav->m_file ? std::move(wav) : nullptr;
}

void WavFile::write(const SoundFrame *frames, int count, Instant heardAt)
{
    if (m_bytes == 0) {
        // Rounded down, so half a frame early counts as -1. With a gap of -100, a block of 480
        // frames loses its first 100 and 380 are written.
        const int64_t gap = std::chrono::floor<SoundFrames>(heardAt - m_start).count();
        if (gap + count <= 0)
            return;
        if (gap < 0) {
            frames -= gap;
            count += int(gap);
        } else {
            m_bytes = uint32_t(gap * sizeof(SoundFrame)); // A hole in a file reads as silence.
        }
    }
    if (m_bytes > largest)
        return;
    // Needed each time, because writing the header leaves the position just behind it.
    m_file.seekp(std::streamoff(sizeof(Header) + m_bytes));
    m_file.write(reinterpret_cast<const char *>(frames), std::streamsize(count * sizeof(SoundFrame)));
    m_bytes += count * sizeof(SoundFrame);
    writeHeader();
}

void WavFile::writeHeader()
{
    Header header;
    header.dataSize = m_bytes;
    // RIFF's size leaves out its own first 8 bytes: 4800 bytes of sound give 4836.
    header.riffSize = m_bytes + sizeof header - offsetof(Header, waveFormat);
    m_file.seekp(0).write(reinterpret_cast<const char *>(&header), sizeof header).flush();
}

} // namespace velmo::nexus

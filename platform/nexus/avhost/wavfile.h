#pragma once

#include "avhost/soundring.h"

#include <fstream>
#include <memory>

namespace velmo::nexus {

/// A recording of what the board plays; a complete WAV file after every write.
class WavFile {
public:
    using Instant = std::chrono::steady_clock::time_point;

    /// Its first frame is what is heard at `start`. Null when the file can't be made.
    static std::unique_ptr<WavFile> create(const std::string &path, Instant start);

    void write(const SoundFrame *frames, int count, Instant heardAt);

private:
    void writeHeader();

    std::ofstream m_file;
    Instant m_start;
    uint32_t m_bytes = 0;
};

} // namespace velmo::nexus

#pragma once

#include "sources/timeline.h"

#include <bmedia/container.h>
#include <nexus/playback.h>

#include <deque>
#include <set>

namespace velmo::nexus {

/// Reads the packets of a file's tracks, stamped so that the file begins at `firstTime`. Used by the thread
/// of its playback, without the pipeline's mutex.
class Demuxer {
public:
    static constexpr Micros firstTime =
        std::chrono::duration_cast<Micros>(Ticks45k(NEXUS_PLAYBACK_FIRST_PTS));

    /// As NEXUS_FilePlay::seekTime.
    using TimeSeek = std::function<Micros(Micros position)>;

    /// While `cancelled` holds, its calls give up early, and only seek() makes it useful again.
    Demuxer(bfile_io_read *reader, std::function<bool()> cancelled, TimeSeek seekTime = {});
    /// See bmedia::Container::open().
    void expectSound(bool expected) { m_expectsSound = expected; }

    /// Goes to the last packet before this time at which these tracks can be decoded. A stream that can't
    /// be moved goes on with what its reader delivers next. Without any named, all tracks are read.
    void seek(std::set<unsigned> tracks, Micros time);
    /// Nothing at the end, and when the file can't be read any more.
    std::optional<Packet> read();
    /// Which of the two it was.
    bool hasFailed() const { return m_failed; }

private:
    bool open();
    void findOrigin();
    void seekInStream(Micros time);
    const AVStream *leadingStream() const;
    void search(const AVStream &leader, Micros time);
    bool gather(unsigned leader, Micros time, bool trustIndex);
    std::optional<Packet> readFromContainer();
    std::shared_ptr<const AVCodecParameters> formatOf(const AVStream &stream);

    bfile_io_read *const m_reader;
    const std::function<bool()> m_cancelled;
    const TimeSeek m_seekTime;
    bool m_expectsSound = false;
    std::unique_ptr<bmedia::Container> m_container;
    bool m_streamBegun = false;
    /// A read was refused under the container, which may since believe the file shorter than it is.
    bool m_interrupted = false;
    bool m_failed = false;
    std::map<int, std::shared_ptr<const AVCodecParameters>> m_formats;

    std::set<unsigned> m_tracks;
    /// The file's own time at its beginning, and of its last packet once that was read. These and the
    /// packets read ahead are in the file's own time.
    std::optional<Micros> m_origin;
    std::optional<Micros> m_end;
    std::deque<Packet> m_ahead;
    /// How far the songs have come that were read, and by how much the one at hand is moved to follow on;
    /// nothing until its first packet.
    Micros m_reached{};
    std::optional<Micros> m_songOffset;
    Timeline m_timeline;
};

} // namespace velmo::nexus

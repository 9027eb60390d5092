#pragma once

#include <bmedia/probe.h>

#include <functional>
#include <memory>

struct AVFormatContext;
struct AVInputFormat;
struct AVIOContext;
struct AVStream;

namespace velmo::bmedia {

class SongReader;

/// libavformat's view of a reader's bytes, for the probe and the playback, which so agree on containers
/// and track numbers. It never opens anything but that reader. Used by one thread at a time.
class Container {
public:
    /// Asked before each read, and while the reader has nothing; true makes the running call fail.
    using Interrupt = std::function<bool()>;

    /// Null when the bytes are no container that the chip knows. Where bare sound is expected, fewer bytes
    /// are enough to recognise it.
    static std::unique_ptr<Container> open(bfile_io_read *reader, const Interrupt &interrupt = {},
                                           bool expectsSound = false);
    /// The reader's size; -1 for a stream.
    static int64_t sizeOf(bfile_io_read *reader);
    ~Container();

    AVFormatContext *context() const { return m_context; }
    bstream_mpeg_type type() const { return m_type; }
    /// Neither a stream nor a file of several songs is.
    bool isSeekable() const { return m_size >= 0; }
    /// Transport and program streams: no index, and time stamps that may jump.
    bool isMultiplex() const { return m_type == bstream_mpeg_type_ts || m_type == bstream_mpeg_type_vob; }
    unsigned trackNumber(const AVStream &stream) const;

    /// Tells the packets of sound how long they are, where the container doesn't.
    void measurePackets() const;
    /// Forgets what was read ahead, and that the reader had ended or failed.
    void reset();
    /// At the end of a song, goes on to the next: with another context, and times that begin anew. False when
    /// there is none.
    bool openNextSong();

private:
    static std::unique_ptr<Container> open(bfile_io_read *reader, const Interrupt &interrupt,
                                           bool expectsSound, int64_t size);
    Container(bfile_io_read *reader, const Interrupt &interrupt, int64_t size);

    bool openContext(const AVInputFormat *format);
    bool holdsSongs() const;

    static int read(void *self, uint8_t *buffer, int size);
    static int64_t seek(void *self, int64_t offset, int whence);

    bfile_io_read *m_reader;
    Interrupt m_interrupt;
    int64_t m_size;
    /// Of a stream.
    std::unique_ptr<SongReader> m_songs;
    AVIOContext *m_io = nullptr;
    AVFormatContext *m_context = nullptr;
    bstream_mpeg_type m_type = bstream_mpeg_type_unknown;
};

} // namespace velmo::bmedia

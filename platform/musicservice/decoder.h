#pragma once

#include <musicservice/session.h>

#include <memory>
#include <string>
#include <vector>

struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVPacket;
struct SwrContext;

namespace velmo::music {

/// Turns an audio file into 16-bit samples at its own rate, in mono or stereo. For one thread.
class Decoder {
public:
    /// Null when the file holds no sound that can be decoded.
    static std::unique_ptr<Decoder> open(const std::string &path);
    ~Decoder();

    const sp_audioformat &format() const { return m_format; }
    /// To the sample.
    void seek(int milliseconds);
    /// The next samples; none at the end.
    std::vector<int16_t> read();

private:
    Decoder() = default;
    bool decodeFrame();

    AVFormatContext *m_file = nullptr;
    AVCodecContext *m_codec = nullptr;
    AVPacket *m_packet = nullptr;
    AVFrame *m_frame = nullptr;
    SwrContext *m_converter = nullptr;
    int m_stream = -1;
    sp_audioformat m_format = {};
    /// The frame at which the next read begins, until a seek has arrived there.
    int64_t m_wanted = 0;
};

} // namespace velmo::music

#pragma once

#include "video/picturemaker.h"
#include "video/userdata.h"
#include "video/videoplane.h"

#include <deque>

namespace velmo::nexus {

/// The simple video decoder. Its decoding thread keeps a few pictures ready; its showing thread lends each to
/// the board when it is due.
class VideoDecoder : public Decoder {
public:
    /// Called without the mutex. Null while somebody else holds it.
    static std::shared_ptr<VideoDecoder> acquire(unsigned index);

    /// Takes the picture off the screen.
    void clear();
    NEXUS_VideoDecoderStatus status() const;

    NEXUS_VideoDecoderSettings settings;
    /// For the next start.
    Micros frameTime{};
    Callback firstPtsPassed{*this};
    Callback streamChanged{*this};
    Callback userDataReady{*this};
    UserDataQueue userData;

private:
    void close() override;
    void begin(const Run &run) override;
    void decode(const Packet *packet) override;
    bool hasDecoded() const override { return m_maker->hasDecoded(); }
    void dropOutput() override;
    bool hasOutput() const override { return !m_queue.empty(); }
    std::optional<Micros> position() const override { return m_position; }
    void clockChanged() override;

    void enqueue(Picture picture);

    void showPictures();
    std::optional<Instant> dueOf(const Picture &picture) const;
    void dropLatePictures();
    void passUserData(const Picture &picture);
    void showNext();

    FrameStore m_frames;
    // The decoding thread's own.
    std::unique_ptr<PictureMaker> m_maker;
    Run m_making;
    bool m_behind = false;

    std::deque<Picture> m_queue;
    /// What stands on the screen; it outlasts runs.
    std::optional<Picture> m_shown;
    std::optional<Micros> m_position;
    bool m_ptsReported = false;
    unsigned m_displayed = 0;
    unsigned m_dropped = 0;

    std::condition_variable m_showing;
    VideoPlane m_plane;
    std::thread m_thread;
};

} // namespace velmo::nexus

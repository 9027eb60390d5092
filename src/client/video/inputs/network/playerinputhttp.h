#pragma once

#include "video/inputs/playerinputnexus.h"

#include <streamcatch/httpclient.h>
#include <streamwindow/streamwindow.h>

#include <memory>
#include <mutex>

namespace velmo {

/// A file from the web, downloaded into ring buffers while the playback reads them. Playlists, pictures and
/// what a DLNA server offers are handed back, for another input. The factory never chooses it, and a subclass
/// must supply stop(bool).
class PlayerInputHttp : public PlayerInputNexus {
public:
    PlayerInputHttp() : PlayerInputNexus(Kind::ProgressiveHttp) {}

    MediaOpenResult::OpenResult open(MediaItem &item) override;
    using PlayerInputNexus::stop;
    /// From any thread. It ends an open() that waits, and reads answer "no data" from then on.
    void stop();
    bool isStopped() const override { return m_stopped; }
    void close() override;
    /// The playback does that, through the readers.
    bool seek(qint64) override { return true; }
    int read(void *, int) override { return 0; }
    bool iseof() override;
    MediaError::Cause failureCause() override;
    NEXUS_FilePlay *getInputHandle() override { return &m_file; }
    int getBufferingSize() override;

private:
    struct Reader : bfile_io_read {
        explicit Reader(PlayerInputHttp &owner);
        void attach(int64_t totalSize, size_t capacity, double factor);

        PlayerInputHttp &owner;
        std::optional<StreamWindow> buffer;
        /// Once it has run dry, it gives nothing until this share of the buffer is filled again.
        double fillFactor = 0;
        bool refilling = true;
    };

    bool init(const MediaItem &item);
    bool redirects(MediaItem &item) const;
    MediaOpenResult::OpenResult openProgressive(MediaItem &item);
    ssize_t readFrom(Reader &reader, char *bytes, size_t size);
    off_t seekIn(Reader &reader, off_t offset, int whence);
    /// Fills up to the reader's factor, as far as the bytes come within the wait. False when more is to come.
    bool fill(Reader &reader, std::chrono::milliseconds wait);

    std::atomic<bool> m_stopped{false};
    std::mutex m_clientMutex; ///< Held to make or drop the client, and to wake it.
    /// Guards the rest. The probe reads while open() holds it.
    std::recursive_mutex m_mutex;
    std::unique_ptr<HttpClient> m_client;
    HttpClient::Response m_response;
    /// Received and not yet in a buffer, and where in the file that begins.
    std::string m_pending;
    int64_t m_pendingAt = 0;
    Reader m_data{*this};
    Reader m_index{*this};
    NEXUS_FilePlay m_file;
};

} // namespace velmo

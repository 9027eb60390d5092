#pragma once

#include <streamcatch/httpclient.h>

namespace velmo::playbackip {

/// Judges a web server by what it says and does, and so tells how the download of a file or a live stream
/// goes on. It has no thread, connection or clock of its own.
class ServerJudge {
public:
    enum Verdict {
        Wait, ///< Its answer goes on.
        Ask,  ///< For what the reader needs next, as request() says.
        End,
        Failed,
    };
    struct Request {
        /// Otherwise for the whole, of which only the rest is of use.
        bool isForPart;
        /// How long the server may be silent.
        std::chrono::seconds patience;
    };
    /// Whom the download serves.
    struct Reader {
        uint64_t next = 0;
        /// It has jumped there, and may go back.
        bool isSeeking = false;
        /// How long it has had nothing to read.
        std::chrono::milliseconds hunger{0};
    };

    Request request() const;
    /// A request has succeeded.
    Verdict answered(const HttpClient::Response &answer, const Reader &reader);
    /// A request has failed, or the answer is over and the reader needs more.
    Verdict stopped(const HttpClient::Response &answer, StreamFailure failure, bool wasSilent,
                    const Reader &reader);
    /// Before the next request.
    std::chrono::milliseconds pause() const { return std::min(m_stops, 10) * std::chrono::milliseconds(100); }
    /// New bytes have come, or are needed from elsewhere.
    void hopeAnew();

    bool hasAnswered() const { return m_hasAnswered; }
    bool knowsRanges() const { return m_ranges == Promised || m_ranges == Proven; }
    /// Of the whole, for all that is known by now; nothing while a live stream goes on.
    std::optional<uint64_t> size() const { return m_size; }
    /// Why it has failed. After an End: the server still answers, but has less than it said.
    StreamFailure failure() const { return m_failure; }

private:
    Verdict conclude(StreamFailure failure);

    bool m_hasAnswered = false;
    enum { Unknown, None, Promised, Proven } m_ranges = Unknown;
    std::optional<uint64_t> m_size;
    /// Until it had less.
    std::optional<uint64_t> m_statedSize;
    /// There was nothing where a seek led.
    bool m_isSizeFalse = false;
    /// In a row, without a new byte.
    int m_stops = 0;
    int m_silences = 0;
    StreamFailure m_failure = StreamFailure::None;
};

} // namespace velmo::playbackip

#pragma once

#include "decryptor.h"
#include "httpclient.h"
#include "segmentqueue.h"

namespace velmo::hls {

/// Brings segments into the queue, decrypted. After a failure it goes on at the byte that it had reached, for
/// as long as the reader has something else to read, and a little longer. Used by the downloading thread.
class SegmentLoader {
public:
    struct Outcome {
        StreamFailure failure = StreamFailure::None;
        /// What came, and how long the network took over it.
        uint64_t bytes = 0;
        double seconds = 0;
    };

    SegmentLoader(HttpClient &client, SegmentQueue &queue) : m_client(client), m_queue(queue) {}

    /// `base` is the address of the segment's playlist.
    Outcome load(SegmentQueue::Run run, const Segment &segment, const std::string &base);

private:
    StreamFailure attempt(SegmentQueue::Run run, const Segment &segment, const std::string &base);
    StreamFailure loadKey(const std::string &uri, const std::string &base);
    StreamFailure clientFailure(SegmentQueue::Run run) const;

    HttpClient &m_client;
    SegmentQueue &m_queue;
    /// The last key, which as a rule serves many segments.
    std::string m_keyUrl;
    Block m_key{};

    // Of the segment being loaded.
    Outcome m_outcome;
    std::optional<Decryptor> m_decryptor;
    int m_emptyAnswers = 0;
};

} // namespace velmo::hls

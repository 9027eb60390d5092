#include "segmentloader.h"

#include "address.h"
#include "hlslog.h"

#include <algorithm>

namespace velmo::hls {

using namespace std::chrono_literals;

namespace {

using Clock = std::chrono::steady_clock;

/// Once the reader runs short: how often to ask a server that says no, and how long one that isn't there.
constexpr int lastAttempts = 3;
constexpr auto lastWait = 10s;

bool mayPass(StreamFailure failure)
{
    return failure != StreamFailure::BadAddress && failure != StreamFailure::Untrusted &&
           failure != StreamFailure::Damaged;
}

} // namespace

SegmentLoader::Outcome SegmentLoader::load(SegmentQueue::Run run, const Segment &segment,
                                           const std::string &base)
{
    m_outcome = {};
    m_decryptor.reset();
    m_emptyAnswers = 0;
    Clock::time_point lastHope = Clock::now();
    for (int failures = 1;; ++failures) {
        const uint64_t before = m_outcome.bytes;
        const Clock::time_point begun = Clock::now();
        m_outcome.failure = attempt(run, segment, base);
        if (m_outcome.failure == StreamFailure::None || !mayPass(m_outcome.failure) ||
            !m_queue.isCurrent(run))
            return m_outcome;

        if (m_outcome.bytes > before)
            failures = 0;
        if (failures == 0 || !m_queue.isLow())
            lastHope = Clock::now();
        else if (!m_client.isWorthAskingAgain() &&
                 (Clock::now() - lastHope >= lastWait ||
                  (m_outcome.failure != StreamFailure::NoAnswer && failures >= lastAttempts)))
            return m_outcome;
        m_queue.rest(run, begun + std::min(failures + 1, 10) * 100ms - Clock::now());
    }
}

StreamFailure SegmentLoader::attempt(SegmentQueue::Run run, const Segment &segment, const std::string &base)
{
    if (segment.key && !m_decryptor) {
        if (const StreamFailure failure = loadKey(segment.key->uri, base); failure != StreamFailure::None)
            return failure == m_client.failure() ? clientFailure(run) : failure;
        m_decryptor.emplace(m_key, segment);
    }

    const uint64_t before = m_outcome.bytes;
    Clock::time_point asked = Clock::now();
    const std::string url = resolve(segment.uri, base);
    HttpClient::Part rest{segment.offset + m_outcome.bytes};
    if (segment.length)
        rest.length = *segment.length - m_outcome.bytes;
    rest.asRange = rest.from > 0 || rest.length;
    m_client.growPatience();
    const bool succeeded = m_client.get(url, rest);
    const bool isWhole = m_client.response().isBehindEnd();
    if (!succeeded && !isWhole && rest.asRange && m_client.response().refusesPart()) {
        rest.asRange = false;
        m_client.get(url, rest);
    }
    while (m_client.isRunning() && m_queue.isCurrent(run)) {
        const std::string bytes = m_client.receive();
        m_outcome.bytes += bytes.size();
        m_outcome.seconds += std::chrono::duration<double>(Clock::now() - asked).count();
        m_queue.append(run, m_decryptor ? m_decryptor->decrypt(bytes) : bytes);
        asked = Clock::now();
    }
    // Again and again it answers without a byte: what has come is all, whatever length it told.
    const bool isEmpty = before > 0 && m_outcome.bytes == before && m_client.response().status / 100 == 2 &&
                         !m_client.wasSilent();
    m_emptyAnswers = isEmpty ? m_emptyAnswers + 1 : 0;
    if ((m_client.failure() != StreamFailure::None && !isWhole && m_emptyAnswers < lastAttempts) ||
        !m_queue.isCurrent(run))
        return clientFailure(run);
    if (!m_decryptor)
        return StreamFailure::None;

    const std::optional<std::string> last = m_decryptor->finish();
    if (last)
        m_queue.append(run, *last);
    else
        log(HlsMsgFailure, loggable(segment.uri) + " doesn't decrypt");
    return last ? StreamFailure::None : StreamFailure::Damaged;
}

StreamFailure SegmentLoader::loadKey(const std::string &uri, const std::string &base)
{
    std::optional<std::string> key = inlineData(uri);
    const std::string url = key ? uri : resolve(uri, base);
    if (!url.empty() && url == m_keyUrl)
        return StreamFailure::None;
    if (!key && !(key = m_client.fetch(url, m_key.size())))
        return m_client.failure();
    if (key->size() != m_key.size()) {
        log(HlsMsgFailure, "a key has " + std::to_string(key->size()) + " bytes");
        return StreamFailure::Damaged;
    }
    std::copy(key->begin(), key->end(), m_key.begin());
    m_keyUrl = url;
    return StreamFailure::None;
}

StreamFailure SegmentLoader::clientFailure(SegmentQueue::Run run) const
{
    if (m_client.failure() != StreamFailure::None && m_queue.isCurrent(run))
        log(HlsMsgFailure, m_client.failureText());
    return m_client.failure();
}

} // namespace velmo::hls

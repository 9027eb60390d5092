#include "serverjudge.h"

#include <algorithm>
#include <utility>

namespace velmo::playbackip {

using namespace std::chrono_literals;

namespace {

/// So many answers in a row that end at the same byte mean that there is no more.
constexpr int mostEqualAnswers = 3;
/// How long a reader that has nothing is kept waiting for a server that is gone, or silent.
constexpr auto longestAbsence = 10s;
constexpr auto longestSilence = 24s;

std::optional<uint64_t> sizeIn(const HttpClient::Response &answer)
{
    // Radio servers that name a length mean none by it.
    if (!answer.header("icy-name").empty())
        return std::nullopt;
    return answer.total || !answer.length ? answer.total : answer.start.value_or(0) + *answer.length;
}

} // namespace

ServerJudge::Request ServerJudge::request() const
{
    // To ask again costs little only where a part can be had, which no radio has, whatever it promises.
    const bool isCheap = knowsRanges() && m_size;
    const auto patience = isCheap ? std::min(m_silences + 1, 3) * 4s : m_silences == 0 ? 20s : 4s;
    return {m_ranges != None, patience};
}

ServerJudge::Verdict ServerJudge::answered(const HttpClient::Response &answer, const Reader &reader)
{
    m_hasAnswered = true;
    if (!m_size || answer.total)
        m_size = sizeIn(answer);
    if (answer.start == answer.from) {
        m_ranges = Proven;
    } else if (answer.from > 0) {
        m_ranges = None;
        if (!m_size) // What a live stream sends now is not what is missing.
            return conclude(StreamFailure::BrokenOff);
        if (reader.isSeeking)
            return conclude(StreamFailure::ServerFault);
    } else if (m_ranges == Unknown) {
        m_ranges = answer.header("Accept-Ranges") == "bytes" ? Promised : None;
    }
    return Wait;
}

ServerJudge::Verdict ServerJudge::stopped(const HttpClient::Response &answer, StreamFailure failure,
                                          bool wasSilent, const Reader &reader)
{
    if (answer.isBehindEnd()) {
        m_hasAnswered = true;
        m_size = answer.total;
        return End;
    }
    if (m_ranges != None && answer.refusesPart() && (m_ranges != Proven || answer.status == 206)) {
        m_ranges = None;
        return Ask;
    }
    if (m_hasAnswered && !m_size && (failure == StreamFailure::None || !knowsRanges()))
        return conclude(failure);

    ++m_stops;
    m_silences += wasSilent;
    const bool isEmpty = !wasSilent && (answer.status / 100 == 2 || answer.status == 416);
    // While the reader has something, a server that knows ranges may recover.
    if (isEmpty && m_stops >= mostEqualAnswers && (reader.hunger > 0s || !knowsRanges())) {
        m_isSizeFalse |= reader.isSeeking || !knowsRanges();
        if (!reader.isSeeking)
            m_statedSize = std::exchange(m_size, reader.next);
        return conclude(m_isSizeFalse ? StreamFailure::None : StreamFailure::EndsEarly);
    }
    const auto limit = wasSilent ? longestSilence : m_hasAnswered ? longestAbsence : 0s;
    return reader.hunger < limit ? Ask : conclude(failure);
}

void ServerJudge::hopeAnew()
{
    if (m_failure == StreamFailure::EndsEarly)
        m_size = m_statedSize;
    m_stops = m_silences = 0;
    m_failure = StreamFailure::None;
}

ServerJudge::Verdict ServerJudge::conclude(StreamFailure failure)
{
    m_failure = failure;
    return failure == StreamFailure::None || failure == StreamFailure::EndsEarly ? End : Failed;
}

} // namespace velmo::playbackip

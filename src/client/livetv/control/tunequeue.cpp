/*
 * A stack behind a mutex: requests are added and taken at the back.
 */
#include "tunequeue.h"

#include <algorithm>

namespace velmo {

void TuneQueue::push(const TuneRequest &request)
{
    const std::lock_guard lock(m_mutex);
    m_requests.push_back(request);
}

std::optional<TuneRequest> TuneQueue::take()
{
    const std::lock_guard lock(m_mutex);
    if (m_requests.empty())
        return std::nullopt;
    const TuneRequest newest = m_requests.back();
    m_requests.pop_back();
    // Recordings survive a newer request: if recording R, channel A and channel B were pushed in
    // turn, B is returned, A dropped and R kept for the next call.
    if (!newest.keepQueue) {
        const auto discardable = [](const TuneRequest &request) { return !request.forRecording; };
        m_requests.erase(std::remove_if(m_requests.begin(), m_requests.end(), discardable), m_requests.end());
    }
    return newest;
}

} // namespace velmo

#pragma once

#include "livetv/tunerequest.h"

#include <mutex>
#include <optional>
#include <vector>

namespace velmo {

/// The tune requests that wait, for any thread. The newest goes first, since it is what the viewer wants now.
class TuneQueue {
public:
    void push(const TuneRequest &request);
    /// Nothing when a newer request has discarded the one that this call was made for.
    std::optional<TuneRequest> take();

private:
    std::mutex m_mutex;
    std::vector<TuneRequest> m_requests;
};

} // namespace velmo

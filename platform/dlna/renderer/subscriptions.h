#pragma once

#include <libsoup/soup.h>

#include <chrono>
#include <map>
#include <string>

namespace velmo::bdlna {

/// Bounds how many subscriptions one host holds at the renderer, since each costs a message at every change,
/// and how long a message waits for its answer, since others wait behind it. GUPnP serves them; this only
/// sees the requests before it does, and the answers. On the kit's thread.
class Subscriptions {
public:
    Subscriptions();
    Subscriptions(const Subscriptions &) = delete;
    ~Subscriptions();

    /// Refuses a new one with 503 where its host has enough.
    void check(SoupServerMessage *request);
    void noteAnswer(SoupServerMessage *request);

private:
    const gulong m_hook;

    using Clock = std::chrono::steady_clock;

    struct Subscription {
        std::string host;
        Clock::time_point end;
    };

    /// By SID.
    std::map<std::string, Subscription> m_all;
};

} // namespace velmo::bdlna

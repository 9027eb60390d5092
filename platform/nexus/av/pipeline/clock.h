#pragma once

#include "pipeline/pipeline.h"

#include <map>

namespace velmo::nexus {

/// The film's time for the decoders that share an STC channel. After a start or a seek it stands until each
/// has its first picture or sound ready, and then runs from the earliest at the pace of the monotonic clock.
/// One that follows a sender starts with the first of them, at the sender's time.
class Clock {
public:
    class Follower {
    public:
        virtual void clockChanged() = 0;

    protected:
        ~Follower() = default;
    };

    /// The clock waits for the newcomer, unless it has started.
    void join(Follower *follower);
    void leave(Follower *follower);
    /// Stands, and waits for all followers again.
    void reset();

    /// The follower could begin at this time, and wants that much of a head start for its data. A lone one
    /// begins as soon as so much data is there.
    void offer(Follower *follower, Micros time, Micros headStart);
    /// While the others wait for this follower: when it should give up, if it has no data by then.
    std::optional<Instant> deadlineFor(Follower *follower) const;
    void goOnWithout(Follower *follower);

    void setFollowsSender(bool follows) { m_followsSender = follows; }
    /// A broadcast's PCR, and when it came.
    void hearSender(Micros time, Instant arrival);

    /// A decoder has been given data for this time.
    void noteData(Micros time);
    /// Data has come too late: goes back to it, and stands there for a while to let more arrive. Not for what
    /// was held back before a gap in its track, while the others have gone on.
    void setBack(Micros time, Micros wait);
    void setPaused(bool paused);

    /// Nothing until it has started.
    std::optional<Micros> now() const;
    /// Nothing unless it runs.
    std::optional<Instant> instantOf(Micros time) const;

private:
    /// When the sender's clock showed 0, as the packets that came soonest tell: delays only ever add.
    struct Sender {
        Instant zero;
        /// The same from the latest packets alone, which are gathered until `reviewAt`.
        Instant recentZero;
        Instant reviewAt;
    };

    void startIfReady();
    void endHeadStart();
    bool startBySender();
    void correctSender(Instant zero);
    void tell() const;

    /// True for those that it waits for.
    std::map<Follower *, bool> m_followers;
    bool m_started = false;
    bool m_paused = false;
    /// It stands at this time until this instant.
    std::optional<Micros> m_time;
    Instant m_runsFrom;
    Instant m_deadline;
    std::optional<Micros> m_newestData;
    /// The data that ends the head start.
    std::optional<Micros> m_awaitedData;
    bool m_followsSender = false;
    std::optional<Sender> m_sender;
};

/// What an STC channel's handle stands for. Decoders keep its clock when it is closed under them.
struct StcChannel : Part {
    const std::shared_ptr<Clock> clock = std::make_shared<Clock>();
};

} // namespace velmo::nexus

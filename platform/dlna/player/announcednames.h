#pragma once

#include <chrono>
#include <functional>
#include <map>
#include <string>

namespace velmo::bdlna {

/// The names under which media servers are announced on one interface, and which of them gives way when the
/// places are taken: what describes one takes up to 4 MB, and a dead one counts for as long as its sender
/// says.
class AnnouncedNames {
public:
    using Time = std::chrono::steady_clock::time_point;
    static constexpr size_t places = 64;

    void add(const std::string &name, const std::string &address, Time now) { m_all[name] = {address, now}; }
    void remove(const std::string &name) { m_all.erase(name); }
    bool hasPlaceFor(const std::string &name) const { return m_all.size() < places || m_all.count(name); }
    /// Whether it was added so long ago that its server should have answered.
    bool hadItsTime(const std::string &name, Time now) const;

    /// A name whose server doesn't answer, for a newcomer from this address: one that has had its time, or
    /// any from an address that holds more names than the newcomer's. Empty without one.
    std::string dispensable(const std::string &newcomer, Time now,
                            const std::function<bool(const std::string &name)> &isAnswering) const;

private:
    struct Announcement {
        std::string address;
        Time time;
    };

    std::map<std::string, Announcement> m_all;
};

} // namespace velmo::bdlna

#include "pipeline/clock.h"

#include <algorithm>

namespace velmo::nexus {

namespace {

/// For a track that has nothing at this place, or whose first key picture is still on the air.
constexpr Micros patience = 200ms;

} // namespace

void Clock::join(Follower *follower)
{
    m_followers[follower] = !m_started;
}

void Clock::leave(Follower *follower)
{
    m_followers.erase(follower);
    if (m_followers.empty())
        reset();
    startIfReady();
}

void Clock::reset()
{
    m_started = false;
    m_time.reset();
    for (auto &[follower, awaited] : m_followers)
        awaited = true;
    tell();
}

void Clock::offer(Follower *follower, Micros time, Micros headStart)
{
    if (m_started)
        return;
    if (!m_time) {
        m_time = time;
        m_runsFrom = present();
        m_deadline = present() + patience;
    }
    m_time = std::min(*m_time, time);
    m_runsFrom = std::max(m_runsFrom, present() + headStart);
    goOnWithout(follower);
}

std::optional<Instant> Clock::deadlineFor(Follower *follower) const
{
    return !m_started && m_time && m_followers.at(follower) ? std::optional(m_deadline) : std::nullopt;
}

void Clock::goOnWithout(Follower *follower)
{
    m_followers.at(follower) = false;
    startIfReady();
    tell();
}

void Clock::startIfReady()
{
    const bool waits =
        std::any_of(m_followers.begin(), m_followers.end(), [](auto &each) { return each.second; });
    if (m_started || waits || !m_time)
        return;
    // The mixer works this far ahead of what is heard: with less, the first sound would be cut.
    constexpr Micros soundLatency = 60ms;
    m_started = true;
    m_runsFrom = std::max(m_runsFrom, present() + soundLatency);
    tell();
}

void Clock::setBack(Micros time, Micros wait)
{
    m_time = time;
    m_runsFrom = present() + wait;
    tell();
}

void Clock::setPaused(bool paused)
{
    if (paused == m_paused)
        return;
    if (m_started) {
        m_time = now();
        m_runsFrom = std::max(m_runsFrom, present());
    }
    m_paused = paused;
    tell();
}

std::optional<Micros> Clock::now() const
{
    if (!m_started)
        return std::nullopt;
    return m_paused ? *m_time : *m_time + std::max(std::chrono::floor<Micros>(present() - m_runsFrom), 0us);
}

std::optional<Instant> Clock::instantOf(Micros time) const
{
    return m_started && !m_paused ? std::optional(m_runsFrom + (time - *m_time)) : std::nullopt;
}

void Clock::tell() const
{
    for (const auto &[follower, awaited] : m_followers)
        follower->clockChanged();
}

} // namespace velmo::nexus

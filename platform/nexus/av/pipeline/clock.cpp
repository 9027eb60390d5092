#include "pipeline/clock.h"

#include <algorithm>

namespace velmo::nexus {

namespace {

/// For a track that has nothing at this place, or whose first key picture is still on the air.
constexpr Micros patience = 200ms;
/// How far behind a sender it runs: packets come in bunches, a picture is known to be whole only when the
/// next begins, and the mixer works ahead.
constexpr Micros lag = 180ms;
constexpr Micros reviewInterval = 10s;
/// The mixer works this far ahead of what is heard: with less, the first sound would be cut.
constexpr Micros soundLatency = 60ms;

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
    m_newestData.reset();
    m_awaitedData.reset();
    m_sender.reset();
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
    m_awaitedData = *m_time + headStart;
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
    if (m_started || !m_time || startBySender() || waits)
        return;
    m_started = true;
    m_runsFrom = std::max(m_runsFrom, present() + soundLatency);
    endHeadStart();
    tell();
}

void Clock::endHeadStart()
{
    // With several tracks, the newest data tells nothing of the others.
    if (!m_started || !m_awaitedData || m_followers.size() > 1 || m_newestData < m_awaitedData)
        return;
    m_awaitedData.reset();
    m_runsFrom = std::min(m_runsFrom, present() + soundLatency);
    tell();
}

bool Clock::startBySender()
{
    // A broadcast's pictures may be a second ahead of its PCR; beyond that, one of the two is wrong.
    if (!m_sender || std::chrono::abs(m_sender->zero + *m_time - present()) > 2s)
        return false;
    m_started = true;
    m_awaitedData.reset();
    m_runsFrom = m_sender->zero + *m_time + lag;
    tell();
    return true;
}

void Clock::hearSender(Micros time, Instant arrival)
{
    if (!m_followsSender)
        return;
    const Instant zero = arrival - time;
    if (!m_sender)
        m_sender = {zero, zero, arrival + reviewInterval};
    m_sender->recentZero = std::min(m_sender->recentZero, zero);
    if (zero < m_sender->zero)
        correctSender(zero);
    if (arrival >= m_sender->reviewAt) {
        correctSender(std::exchange(m_sender->recentZero, zero));
        m_sender->reviewAt = arrival + reviewInterval;
    }
}

void Clock::correctSender(Instant zero)
{
    // Every step can be heard, so small ones wait until they have added up.
    constexpr Micros least = 25ms;
    // A larger one is a jump of the sender's clock, which the time stamps are freed of too.
    constexpr Micros most = 500ms;
    const auto step = zero - m_sender->zero;
    if (m_started && std::chrono::abs(step) < least)
        return;
    m_sender->zero = zero;
    if (m_started && std::chrono::abs(step) < most) {
        m_runsFrom += step;
        tell();
    }
}

void Clock::noteData(Micros time)
{
    // By steps, so that a wild time stamp does not count.
    const Micros newest = m_newestData.value_or(time);
    m_newestData = std::clamp<Micros>(time, newest, newest + 1s);
    endHeadStart();
}

void Clock::setBack(Micros time, Micros wait)
{
    if (time < m_newestData.value_or(time) - trackSkew)
        return;
    m_time = time;
    m_runsFrom = present() + wait;
    m_awaitedData.reset();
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

#include "tuner/demodulator.h"

#include "core/thread.h"
#include "tuner/inputband.h"
#include "tuner/mxl603.h"

#include <algorithm>

namespace velmo::nexus {

using namespace std::chrono_literals;

namespace {

/// From a tune until it knows whether it has a lock.
constexpr auto lockTime = 40ms;
/// The air is a file, which tells nobody when it changes.
constexpr auto lookInterval = 200ms;

/// Packets come in bunches, so far apart: waking up costs more than the packets do.
std::chrono::milliseconds sendInterval(Demand demand)
{
    return demand == Demand::Packets ? 20ms : demand == Demand::Watching ? 50ms : 100ms;
}

/// In dB: below this the error correction gives up.
double qualityNeeded(air::Modulation modulation)
{
    return modulation == air::Modulation::Vsb ? 15.2 : 27;
}

} // namespace

void Demodulator::tune(air::Modulation modulation, unsigned frequency, const NEXUS_CallbackDesc &lockCallback)
{
    std::unique_lock lock(m_mutex);
    ++m_tunes;
    m_frequency = 0;
    loseLock();
    m_reception = {};
    lock.unlock();
    m_lockCallback.cancel();
    m_lockCallback.set(lockCallback);
    lock.lock();

    m_modulation = modulation;
    m_frequency = frequency;
    m_reportedLock.reset();
    m_nextLook = Clock::now() + lockTime;
    if (frequency && !m_closed && !m_thread.joinable())
        m_thread = startThread("nexus frontend", [this] { work(); });
    m_changed.notify_all();
}

NEXUS_FrontendReception Demodulator::reception() const
{
    const std::lock_guard lock(m_mutex);
    return m_reception;
}

void Demodulator::close()
{
    {
        const std::lock_guard lock(m_mutex);
        m_closed = true;
        m_changed.notify_all();
    }
    if (m_thread.joinable())
        m_thread.join();
}

void Demodulator::work()
{
    std::unique_lock lock(m_mutex);
    while (!m_closed) {
        if (!m_frequency) {
            m_changed.wait(lock);
        } else if (Clock::now() >= m_nextLook) {
            watchAir(lock);
        } else if (!m_multiplex) {
            m_changed.wait_until(lock, m_nextLook);
        } else {
            const Demand demand = InputBand::at(m_index)->demand();
            sendPackets(demand == Demand::Tables);
            const bool awaitsFirstPicture = demand == Demand::Watching && Clock::now() < m_lockedAt + 1s;
            m_changed.wait_for(lock, sendInterval(awaitsFirstPicture ? Demand::Packets : demand));
        }
    }
}

const air::Station *Demodulator::findStation(const air::Stations &stations) const
{
    const auto station = std::find_if(stations.begin(), stations.end(), [this](const air::Station &each) {
        return each.modulation == m_modulation && isSameChannel(each.frequency, m_frequency) &&
               each.level > Mxl603::sensitivity && each.quality >= qualityNeeded(m_modulation);
    });
    return station != stations.end() && Mxl603::of(m_index).passes(m_frequency) ? &*station : nullptr;
}

void Demodulator::watchAir(std::unique_lock<std::mutex> &lock)
{
    m_nextLook = Clock::now() + lookInterval;
    const auto stations = air::stations();
    const air::Station *station = findStation(*stations);
    const bool isSame = station && station->identity == m_identity;
    const bool goesOn = m_multiplex && station && !isSame && station->version != m_version;
    if (m_multiplex && !isSame && !goesOn) {
        // The loss is told at the next look, unless it was only the tuner chip that went ahead to a new
        // channel.
        loseLock();
        if (!station)
            return;
    } else if (station && (!m_multiplex || goesOn)) {
        const uint64_t tunes = m_tunes;
        lock.unlock();
        air::Multiplex multiplex(*station); // It may have to read a long file.
        lock.lock();
        if (tunes != m_tunes)
            return;
        m_multiplex = std::move(multiplex);
        m_identity = station->identity;
        m_version = station->version;
        if (!goesOn) {
            m_sentUpTo = air::now();
            m_lockedAt = Clock::now();
            m_reception.reacquireCount += m_reportedLock.has_value();
            // The loss may have been over before its report was due.
            m_reportedLock = false;
        }
    }

    const bool locked = m_multiplex.has_value();
    if (locked) {
        constexpr double cliff = 2;
        m_damage = std::max(0.02 * (1 - (station->quality - qualityNeeded(m_modulation)) / cliff), 0.0);
        m_reception.receiverLock = m_reception.fecLock = true;
        m_reception.snrEstimate = unsigned(station->quality * 100);
        m_reception.ifAgcLevel = unsigned(std::clamp(-10 * station->level, 0.0, 1000.0));
    }
    if (std::exchange(m_reportedLock, locked) != locked)
        m_lockCallback.fire();
}

void Demodulator::loseLock()
{
    if (!m_multiplex)
        return;
    m_multiplex.reset();
    m_reception.receiverLock = m_reception.fecLock = false;
    m_reception.snrEstimate = m_reception.ifAgcLevel = 0;
    InputBand::at(m_index)->interrupt();
}

void Demodulator::sendPackets(bool tablesOnly)
{
    // A process that was stopped for a while has missed what was sent meanwhile.
    const air::Time now = air::now();
    if (now - m_sentUpTo > 2s) {
        InputBand::at(m_index)->interrupt();
        m_sentUpTo = now;
    }
    m_multiplex->read(std::exchange(m_sentUpTo, now), now, m_packets, tablesOnly);
    for (size_t at = 0; m_damage > 0 && at < m_packets.size(); at += transport::packetSize) {
        if (std::bernoulli_distribution(m_damage)(m_noise)) {
            m_packets[at + 1] |= 0x80;
            ++m_reception.fecUncorrected;
        }
    }
    InputBand::at(m_index)->send(m_packets);
}

} // namespace velmo::nexus

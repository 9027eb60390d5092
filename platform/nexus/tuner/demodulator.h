#pragma once

#include "core/handles.h"

#include <air/multiplex.h>
#include <nexus/frontend.h>

#include <condition_variable>
#include <mutex>
#include <random>
#include <thread>
#include <utility>

namespace velmo::nexus {

/// A frontend. From a tune to the next stop its thread watches the air, and hands the station's packets to
/// the input band as they become due; otherwise it costs nothing. For any thread.
class Demodulator : public Object {
public:
    explicit Demodulator(unsigned index) : m_index(index) {}

    unsigned index() const { return m_index; }

    /// When this returns, nothing of the former station follows, neither packet nor callback.
    void tune(air::Modulation modulation, unsigned frequency, const NEXUS_CallbackDesc &lockCallback);
    void stop() { tune({}, 0, {}); }
    NEXUS_FrontendReception reception() const;

    void close() override;

private:
    using Clock = std::chrono::steady_clock;

    void work();
    /// Null when there is none that it could lock to.
    const air::Station *findStation(const air::Stations &stations) const;
    void watchAir(std::unique_lock<std::mutex> &lock);
    void loseLock();
    void sendPackets(bool tablesOnly);

    const unsigned m_index;
    Callback m_lockCallback{*this};

    /// Held while packets are sent, so it comes before the input band's and the pipeline's.
    mutable std::mutex m_mutex;
    std::condition_variable m_changed;
    bool m_closed = false;
    uint64_t m_tunes = 0;
    air::Modulation m_modulation{};
    /// 0 while it rests.
    unsigned m_frequency = 0;
    Clock::time_point m_nextLook;
    /// What the callback last told; nothing before the first after a tune.
    std::optional<bool> m_reportedLock;
    NEXUS_FrontendReception m_reception;

    /// While it is locked.
    std::optional<air::Multiplex> m_multiplex;
    std::string m_identity;
    uint8_t m_version = 0;
    Clock::time_point m_lockedAt;
    air::Time m_sentUpTo{};
    transport::Bytes m_packets;
    /// The share of packets that are damaged.
    double m_damage = 0;
    std::minstd_rand m_noise;

    std::thread m_thread;
};

} // namespace velmo::nexus

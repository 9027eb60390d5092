#pragma once

#include "pipeline/packet.h"

#include <algorithm>
#include <deque>

namespace velmo::nexus {

/// The packets that wait for a decoder.
class Fifo {
public:
    static constexpr unsigned size = 16 << 20;
    /// Levels.
    static constexpr double low = 0.25;
    static constexpr double full = 1;

    bool isEmpty() const { return m_packets.empty(); }
    /// It is full with three seconds, or sooner with very large or very many packets.
    double level() const { return std::max(length() / 3s, load()); }
    /// More than this it can't take for the sake of another. That is a lot of time, since tracks may lie far
    /// apart, and a codec holds back some pictures, each of which may stand for seconds.
    bool isOverflowing() const { return length() >= 60s || load() >= 6; }

    void push(Packet packet)
    {
        // A wild time stamp must not make it look full.
        if (const auto time = packet.decodeTime()) {
            m_reached += std::clamp<Micros>(*time - m_lastTime.value_or(*time), -1s, 1s);
            m_lastTime = time;
        }
        m_bytes += packet.data->size;
        m_packets.push_back({std::move(packet), m_reached});
    }

    Packet pop()
    {
        Packet packet = std::move(m_packets.front().packet);
        m_packets.pop_front();
        m_bytes -= packet.data->size;
        return packet;
    }

private:
    struct Entry {
        Packet packet;
        Micros reached;
    };

    std::chrono::duration<double> length() const
    {
        return isEmpty() ? Micros() : m_packets.back().reached - m_packets.front().reached;
    }
    double load() const
    {
        constexpr double mostPackets = 2000;
        return std::max(double(m_bytes) / size, double(m_packets.size()) / mostPackets);
    }

    std::deque<Entry> m_packets;
    size_t m_bytes = 0;
    Micros m_reached{};
    std::optional<Micros> m_lastTime;
};

} // namespace velmo::nexus

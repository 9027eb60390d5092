#include "stream.h"

namespace velmo::adapter {

using namespace std::chrono_literals;

namespace {

/// A new connection begins this far in the past, so that its first picture needn't be waited for.
constexpr air::Time leadIn = 1s;
/// A viewer who lags further behind loses what is sent meanwhile.
constexpr qint64 longestBacklog = 8 << 20;
/// A cable channel has a constant rate, here 15 Mbit/s, and a player's buffer thresholds count on it.
constexpr int64_t packetsPerSecond = 10'000;

void fillUp(transport::Bytes &packets, air::Time span)
{
    constexpr uint8_t nullHeader[] = {transport::syncByte, transport::nullPid >> 8, transport::nullPid & 0xFF,
                                      0x10};
    const size_t size = size_t(span * packetsPerSecond / 1s) * transport::packetSize;
    while (packets.size() < size) {
        packets.insert(packets.end(), std::begin(nullHeader), std::end(nullHeader));
        packets.insert(packets.end(), transport::packetSize - sizeof nullHeader, 0xFF);
    }
}

} // namespace

Stream::Stream(QTcpSocket *socket, const air::Channel &channel)
    : QObject(socket), m_socket(*socket), m_sentUntil(air::now() - leadIn)
{
    m_station.modulation = air::Modulation::Qam;
    m_station.eventTables = 0;
    carry(channel);
}

void Stream::carry(const air::Channel &channel)
{
    if (m_multiplex && m_station.channels.front().program == channel.program)
        return;
    m_station.channels = {channel};
    m_station.version = (m_station.version + 1) % 32;
    m_multiplex.emplace(m_station);
}

void Stream::flow(bool lose)
{
    const air::Time from = std::exchange(m_sentUntil, air::now());
    if (lose || m_socket.bytesToWrite() > longestBacklog)
        return;
    transport::Bytes packets;
    m_multiplex->read(from, m_sentUntil, packets);
    fillUp(packets, m_sentUntil - from);
    m_socket.write(reinterpret_cast<const char *>(packets.data()), qint64(packets.size()));
}

} // namespace velmo::adapter

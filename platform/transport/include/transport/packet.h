#pragma once

/// The packets of an MPEG transport stream (ISO/IEC 13818-1), for all under platform/ that send or receive
/// one.

#include <chrono>
#include <cstdint>
#include <optional>
#include <vector>

namespace velmo::transport {

using Bytes = std::vector<uint8_t>;

constexpr size_t packetSize = 188;
constexpr uint8_t syncByte = 0x47;
constexpr unsigned patPid = 0;
/// Carries the MGT, the VCT and the STT of ATSC A/65.
constexpr unsigned psipPid = 0x1FFB;
constexpr unsigned nullPid = 0x1FFF;

/// The unit of time stamps, which have 33 bits.
using Ticks = std::chrono::duration<int64_t, std::ratio<1, 90000>>;
constexpr Ticks stampWrap{int64_t(1) << 33};

/// 1980-01-06, from which broadcasters count their seconds, in seconds since 1970.
constexpr int64_t gpsEpoch = 315964800;

/// A PTS or DTS, from its five bytes in a PES header.
inline Ticks readStamp(const uint8_t *at)
{
    return Ticks(int64_t(at[0] & 0x0E) << 29 | at[1] << 22 | (at[2] & 0xFE) << 14 | at[3] << 7 | at[4] >> 1);
}

/// A view of 188 bytes that may hold anything.
struct Packet {
    const uint8_t *bytes;

    bool isDamaged() const { return bytes[1] & 0x80; }
    /// A PES packet or a section begins in it.
    bool beginsUnit() const { return bytes[1] & 0x40; }
    unsigned pid() const { return (bytes[1] & 0x1F) << 8 | bytes[2]; }
    bool isScrambled() const { return bytes[3] & 0xC0; }
    unsigned counter() const { return bytes[3] & 0x0F; }

    size_t payloadOffset() const { return 4 + (bytes[3] & 0x20 ? 1 + bytes[4] : 0); }
    bool hasPayload() const { return bytes[3] & 0x10 && payloadOffset() < packetSize; }

    /// Without its finest part.
    std::optional<Ticks> pcr() const
    {
        if (!(bytes[3] & 0x20) || bytes[4] < 7 || !(bytes[5] & 0x10) || isDamaged())
            return std::nullopt;
        return Ticks(int64_t(bytes[6]) << 25 | bytes[7] << 17 | bytes[8] << 9 | bytes[9] << 1 |
                     bytes[10] >> 7);
    }
};

} // namespace velmo::transport

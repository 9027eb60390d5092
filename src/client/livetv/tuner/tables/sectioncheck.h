#pragma once

#include "sectionassembler.h"

namespace velmo {

enum TableId : uint8_t {
    PatTableId = 0x00,
    PmtTableId = 0x02,
    MgtTableId = 0xC7,
    TerrestrialVctTableId = 0xC8,
    CableVctTableId = 0xC9,
};

/// Whether this is a section of one of the tables above in which every count and length stays within what
/// encloses it. libdvbpsi trusts them all, so it must see no other. The CRC is not looked at.
bool isSoundSection(const Section &section);

/// False for one that only announces the table's next version. For sound sections.
inline bool isInForce(const Section &section)
{
    return section[5] & 1;
}

} // namespace velmo

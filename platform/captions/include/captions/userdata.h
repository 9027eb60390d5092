#pragma once

/// Finds the caption bytes in a picture's user data (ATSC A/53). Any thread.

#include <cstddef>
#include <cstdint>

struct BUDP_UserData {
    const uint8_t *payload = nullptr;
    size_t size = 0;
    uint32_t pts = 0;
};

struct BUDP_DCCparse_ccdata {
    /// A pair of CEA-608, for the field that polarity names; otherwise one of CEA-708.
    bool analog;
    unsigned polarity;
    bool valid;
    /// 0 and 1 are the fields of CEA-608, 3 starts a packet of CEA-708 and 2 continues it.
    uint8_t ccType;
    uint8_t data1, data2;
};

constexpr size_t BUDP_DCC_MAX_ENTRIES = 32;

/// Reads the next block of captions from the offset on; 0 on success. It always consumes something. CEA-708's
/// padding is left out, since streams with CEA-608 alone have it too.
int BUDP_DCCparse_isr(const BUDP_UserData *userData, size_t offset, size_t *consumed, uint8_t *count,
                      BUDP_DCCparse_ccdata entries[BUDP_DCC_MAX_ENTRIES]);

// The bytes as a picture's user data, and as the byte pairs of both standards.

#include "engine.h"

#include <captions/userdata.h>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    const BUDP_UserData userData{data, size};
    BUDP_DCCparse_ccdata pairs[BUDP_DCC_MAX_ENTRIES];
    uint8_t count = 0;
    for (size_t offset = 0, consumed = 0; offset < size; offset += consumed)
        BUDP_DCCparse_isr(&userData, offset, &consumed, &count, pairs);

    // Packets of 64 bytes.
    std::vector<uint8_t> cea608, cea708;
    for (size_t at = 0; at + 1 < size; at += 2) {
        cea608.insert(cea608.end(), {0, data[at], data[at + 1]});
        cea708.insert(cea708.end(), {uint8_t(at % 64 ? 2 : 3), data[at], data[at + 1]});
    }
    for (const B_Dcc_Type standard : {B_Dcc_Type_e608, B_Dcc_Type_e708}) {
        velmo::captions::Engine engine([](const auto &) {});
        engine.init(1, standard);
        engine.process((standard == B_Dcc_Type_e608 ? cea608 : cea708).data(), unsigned(size / 2));
    }
    return 0;
}

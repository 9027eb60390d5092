// DIDL-Lite, as servers and controllers send it.

#include "core/didl.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t *data, size_t size)
{
    BDlna_Didl didl;
    didl.append(std::string(data, data + size));
    // Nothing is compared here: the calls only have to get through whatever `append` made of the
    // bytes, without a crash or a sanitizer's report.
    for (unsigned index = 0; index < BDlna_Didl_GetResourceCount(&didl, 0); ++index) {
        BDlna_ProtocolInfo info;
        BDlna_Didl_ParseProtocolInfo(BDlna_Didl_GetProtocolInfo(&didl, index), &info);
        BDlna_Didl_GetSize(&didl, index);
        BDlna_Didl_GetDuration(&didl, index);
    }
    return 0;
}

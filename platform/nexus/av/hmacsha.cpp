#include <nexus/hmacsha.h>

extern "C" {
#include <libavutil/mem.h>
#include <libavutil/sha.h>
}

#include <memory>

void NEXUS_HMACSHA_GetDefaultOpSettings(NEXUS_HMACSHA_OpSettings *settings)
{
    *settings = {};
}

NEXUS_Error NEXUS_HMACSHA_PerformOp(const NEXUS_HMACSHA_OpSettings *settings,
                                    NEXUS_HMACSHA_DigestOutput *output)
{
    constexpr int bits = 160;
    if (!settings || !settings->dataAddress || !output)
        return NEXUS_INVALID_PARAMETER;
    const std::unique_ptr<AVSHA, decltype(&av_free)> sha(av_sha_alloc(), av_free);
    if (!sha)
        return NEXUS_OUT_OF_MEMORY;
    av_sha_init(sha.get(), bits);
    av_sha_update(sha.get(), static_cast<const uint8_t *>(settings->dataAddress), settings->dataSize);
    av_sha_final(sha.get(), output->digestData);
    output->digestSize = bits / 8;
    return NEXUS_SUCCESS;
}

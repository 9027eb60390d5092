/*
 * Computes a plain SHA-1, without a key, in software through libav; each call hashes in a state of
 * its own, so calls share nothing and the settings' context goes unread.
 */
#include <nexus/hmacsha.h>

#include <libav/libav.h>

#include <memory>

namespace velmo::nexus {
namespace {

constexpr int bits = 160;

/// False when there is no memory for it.
bool digest(const void *data, size_t size, uint8_t *result)
{
    const auto release = [](AVSHA *sha) { av_free(sha); };
    const std::unique_ptr<AVSHA, decltype(release)> sha(av_sha_alloc(), release);
    if (!sha)
        return false;
    av_sha_init(sha.get(), bits);
    av_sha_update(sha.get(), static_cast<const uint8_t *>(data), size);
    av_sha_final(sha.get(), result);
    return true;
}

} // namespace
} // namespace velmo::nexus

using namespace velmo::nexus;

void NEXUS_HMACSHA_GetDefaultOpSettings(NEXUS_HMACSHA_OpSettings *settings)
{
    *settings = {};
}

NEXUS_Error NEXUS_HMACSHA_PerformOp(const NEXUS_HMACSHA_OpSettings *settings,
                                    NEXUS_HMACSHA_DigestOutput *output)
{
    // A null address is refused even when the size is 0.
    if (!settings || !settings->dataAddress || !output)
        return NEXUS_INVALID_PARAMETER;
    if (!digest(settings->dataAddress, settings->dataSize, output->digestData))
        return NEXUS_OUT_OF_MEMORY;
    // 160 / 8 = 20 bytes; the other 12 of digestData's 32 keep what the caller had there.
    output->digestSize = bits / 8;
    return NEXUS_SUCCESS;
}

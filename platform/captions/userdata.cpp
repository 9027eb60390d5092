/*
 * Searches user data for the mark of a caption block and unpacks the triplets behind it. A caller
 * walks through several blocks by adding the consumed count to the offset until the call fails.
 */
#include <captions/userdata.h>

#include <string_view>

int BUDP_DCCparse_isr(const BUDP_UserData *userData, size_t offset, size_t *consumed, uint8_t *count,
                      BUDP_DCCparse_ccdata entries[BUDP_DCC_MAX_ENTRIES])
{
    *count = 0;
    *consumed = offset < userData->size ? userData->size - offset : 1;

    constexpr std::string_view mark = "GA94\x03";
    const std::string_view bytes(reinterpret_cast<const char *>(userData->payload), userData->size);
    const size_t found = bytes.find(mark, offset);
    if (found == bytes.npos)
        return 1;
    // A byte of flags with the count, a reserved one, and the triplets.
    const size_t flags = found + mark.size();
    // With a count of 20, the block ends 62 bytes after the flags. Five bits allow 31 at most,
    // which fits the entries.
    const size_t end = flags + 2 + 3 * (flags < bytes.size() ? bytes[flags] & 0x1F : 0);
    if (end > bytes.size())
        return 1;

    *consumed = end - offset;
    const bool toBeProcessed = bytes[flags] & 0x40;
    for (size_t at = flags + 2; toBeProcessed && at < end; at += 3) {
        const uint8_t *triplet = userData->payload + at;
        const uint8_t type = triplet[0] & 3;
        const bool valid = triplet[0] & 4;
        // Pairs of CEA-608 are passed on even when invalid, marked as such.
        if (valid || type < 2)
            entries[(*count)++] = {type < 2, type & 1u, valid, type, triplet[1], triplet[2]};
    }
    return 0;
}

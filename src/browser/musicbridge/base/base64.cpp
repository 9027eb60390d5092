#include "base64.h"

#include "logger.h"

#include <algorithm>
#include <cstdint>
#include <cstdio>

namespace {

constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

} // namespace

int base64_encode(const void *data, unsigned length, char *out, unsigned outSize)
{
    trace("base64_encode", data ? "Encoding string" : "data_buf = NULL");
    if (!data)
        return -1;
    if ((uint64_t(length) + 2) / 3 * 4 >= outSize)
        return 0;
    const auto *bytes = static_cast<const uint8_t *>(data);
    for (unsigned at = 0; at < length; at += 3) {
        const unsigned count = std::min(length - at, 3u);
        uint32_t group = 0;
        for (unsigned i = 0; i < count; ++i)
            group |= bytes[at + i] << (16 - 8 * i);
        for (unsigned i = 0; i < 4; ++i)
            *out++ = i <= count ? alphabet[group >> (18 - 6 * i) & 63] : '=';
    }
    *out = '\0';
    return 1;
}

int base64_decode(const char *text, unsigned length, unsigned char *out, unsigned outSize)
{
    if (length % 4 != 0) {
        fputs("WARNING: Input string to base64 decode does not have a length that is a multiple of 4\n",
              stderr);
        return -1;
    }
    for (unsigned at = 0, stored = 0; at < length; at += 4) {
        const unsigned digits = text[at + 3] != '=' ? 4 : text[at + 2] != '=' ? 3 : 2;
        uint32_t group = 0;
        for (unsigned i = 0; i < digits; ++i) {
            const size_t digit = alphabet.find(text[at + i]);
            if (digit == alphabet.npos)
                return -1;
            group |= digit << (18 - 6 * i);
        }
        for (unsigned i = 0; i < 3 && stored < outSize; ++i)
            out[stored++] = i + 1 < digits ? group >> (16 - 8 * i) : 0;
    }
    return 0;
}

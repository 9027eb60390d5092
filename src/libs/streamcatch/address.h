#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace velmo::hls {

/// What rides in the fragment of a stream's address, and is never sent: "#quality=low&seek=1&start=90".
struct Options {
    /// "quality": "low", "high" or bits per second. Without it, the variant follows the connection.
    std::optional<uint64_t> mostBitRate;
    /// "seek=1": a playlist that still grows has a length and can be moved in.
    bool seek = false;
    /// "start": the second to begin with.
    std::optional<int> start;
    /// "preroll": the seconds at the front that don't count as part of the stream.
    int preRoll = 0;

    static Options of(std::string_view url);
};

/// The address that a reference on the page `base` means, without fragment. Empty unless it is an http or
/// https address.
std::string resolve(std::string_view reference, const std::string &base = {});
/// Without login and query, which may be secrets.
std::string loggable(std::string_view url);

} // namespace velmo::hls

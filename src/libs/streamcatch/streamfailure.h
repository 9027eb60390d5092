#pragma once

namespace velmo {

/// Why a stream could not be fetched.
enum class StreamFailure {
    None,
    BadAddress, ///< No http or https address.
    NoAnswer,
    Untrusted,
    NotFound,
    Refused,
    ServerFault,
    BrokenOff,
    /// The server still answers, and has no more. Whoever knows how long the stream is can tell its end by
    /// that.
    EndsEarly,
    Damaged,
    Unsupported,
};

} // namespace velmo

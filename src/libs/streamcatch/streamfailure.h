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
    /// The server still answers, but has less than it said. Only who knows the film can tell whether that is
    /// its end.
    EndsEarly,
    Damaged,
    Unsupported,
};

} // namespace velmo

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
    Damaged,
    Unsupported,
};

} // namespace velmo

/*
 * Maps a stream's failure to the cause the viewer is told; some failures share one.
 */
#pragma once

#include "video/mediaenums.h"

#include <streamcatch/streamfailure.h>

namespace velmo {

/// What to tell the viewer of a stream's failure.
constexpr MediaError::Cause causeOf(StreamFailure failure)
{
    // There is no default, so a compiler can warn when a new StreamFailure has no case here.
    switch (failure) {
    case StreamFailure::None:
        break;
    case StreamFailure::BadAddress:
    case StreamFailure::Damaged:
        return MediaError::MissingOrDamaged;
    case StreamFailure::NoAnswer:
        return MediaError::NoAnswer;
    case StreamFailure::Untrusted:
        return MediaError::UntrustedServer;
    case StreamFailure::NotFound:
        return MediaError::NotOnServer;
    case StreamFailure::Refused:
        return MediaError::RefusedByServer;
    case StreamFailure::ServerFault:
        return MediaError::ServerFault;
    case StreamFailure::BrokenOff:
    case StreamFailure::EndsEarly:
        return MediaError::ConnectionLost;
    case StreamFailure::Unsupported:
        return MediaError::UnsupportedFormat;
    }
    // Reached by None, and by a value outside the enumeration.
    return MediaError::UnknownCause;
}

} // namespace velmo

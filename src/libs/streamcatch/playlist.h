#pragma once

#include "streamfailure.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace velmo::hls {

/// An AES-128 key or initialisation vector.
using Block = std::array<unsigned char, 16>;

struct Key {
    std::string uri;
    /// Without one, the segment's number serves.
    std::optional<Block> iv;
};

struct Segment {
    std::string uri;
    int64_t sequence = 0;
    /// Seconds; the start counts from the first segment that the playlist had when it was opened.
    double start = 0;
    double duration = 0;
    /// Its bytes within the file; all, without a length.
    uint64_t offset = 0;
    std::optional<uint64_t> length;
    /// Null when it is in the clear.
    std::shared_ptr<const Key> key;
    bool discontinuity = false;
    /// When it was recorded, in seconds since 1970.
    std::optional<double> date;
};

struct Variant {
    std::string uri;
    uint64_t bandwidth = 0;
    std::string codecs;
    /// Its segments have no sound: that comes from playlists of its own.
    bool separateSound = false;
};

/// A master playlist, which has variants, or that of one variant, which has segments. A value; addresses
/// stand in it as they were written.
struct Playlist {
    std::vector<Variant> variants;
    std::vector<Segment> segments;
    double targetDuration = 0;
    /// No segment will be added.
    bool ended = false;

    /// Why it was refused; None when it wasn't, and then it has variants or segments.
    StreamFailure failure = StreamFailure::None;
    std::string failureText;

    static Playlist parse(std::string_view text);

    // These need segments.
    double duration() const { return segments.back().start + segments.back().duration; }
    /// The first or the last for a time outside.
    const Segment &segmentAt(double seconds) const;
    /// Null when it is not listed.
    const Segment *find(int64_t sequence) const;
    /// For a live playlist that was loaded anew: its segments keep the times that they had before.
    void continueTimes(const Playlist &before);
    /// Where a date lies; nothing when no segment has one.
    std::optional<double> timeOfDate(double date) const;
};

/// "2024-03-17T10:48:21.5+01:00" in seconds since 1970; without a zone it counts as UTC.
std::optional<double> parseDate(std::string_view text);

} // namespace velmo::hls

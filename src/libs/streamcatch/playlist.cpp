#include "playlist.h"

#include "text.h"

#include <algorithm>
#include <ctime>
#include <map>
#include <set>
#include <utility>

namespace velmo::hls {

namespace {

constexpr double longestSegment = 24 * 3600;
constexpr int64_t largestNumber = int64_t(1) << 61;

using Attributes = std::map<std::string_view, std::string_view>;

/// NAME=value,OTHER="value, quoted"
Attributes attributesOf(std::string_view text)
{
    Attributes attributes;
    while (!text.empty()) {
        std::string_view &value = attributes[trimmed(takeUntil(text, '='))];
        const bool quoted = takePrefix(text, "\"");
        value = quoted ? takeUntil(text, '"') : trimmed(takeUntil(text, ','));
        if (quoted)
            takeUntil(text, ',');
    }
    return attributes;
}

std::optional<Block> parseIv(std::string_view text)
{
    Block iv{};
    if (!(takePrefix(text, "0x") || takePrefix(text, "0X")) || text.empty() || text.size() > 2 * iv.size())
        return std::nullopt;
    for (size_t place = 0; place < text.size(); ++place) {
        const char *digit = &text[text.size() - 1 - place];
        unsigned value = 0;
        if (std::from_chars(digit, digit + 1, value, 16).ec != std::errc())
            return std::nullopt;
        iv[iv.size() - 1 - place / 2] |= value << place % 2 * 4;
    }
    return iv;
}

/// Its functions for lines answer false for one that is faulty.
class Parser {
public:
    Playlist parse(std::string_view text);

private:
    bool takeTag(std::string_view line);
    bool takeUri(std::string_view uri);
    bool takeByteRange(std::string_view value);
    bool takeKey(Attributes attributes);
    bool refuse(StreamFailure failure, const std::string &text);

    Playlist m_list;
    int64_t m_firstSequence = 0;
    std::shared_ptr<const Key> m_key;
    /// What the tags have said of the next address.
    Segment m_segment;
    std::optional<double> m_duration;
    std::optional<Attributes> m_variant;
    /// The audio group of each variant, the groups there are, and those whose sound is in the variant.
    std::vector<std::string_view> m_groupOfVariant;
    std::set<std::string_view> m_groups, m_groupsWithin;
};

Playlist Parser::parse(std::string_view text)
{
    takePrefix(text, "\xEF\xBB\xBF");
    text = trimmed(text);
    bool good =
        takePrefix(text, "#EXTM3U") || refuse(StreamFailure::Damaged, "it doesn't begin with #EXTM3U");
    takeUntil(text, '\n');
    for (int number = 2; good && !text.empty(); ++number) {
        const std::string_view line = trimmed(takeUntil(text, '\n'));
        good = line.empty() || (line.front() == '#' ? takeTag(line) : takeUri(line));
        if (!good && m_list.failure == StreamFailure::None)
            refuse(StreamFailure::Damaged, "line " + std::to_string(number) + " is faulty");
    }
    if (good && m_list.variants.empty() == m_list.segments.empty())
        refuse(StreamFailure::Damaged,
               m_list.segments.empty() ? "it is empty" : "it has both variants and segments");

    for (size_t i = 0; i < m_list.variants.size(); ++i)
        m_list.variants[i].separateSound =
            m_groups.count(m_groupOfVariant[i]) > m_groupsWithin.count(m_groupOfVariant[i]);
    return std::move(m_list);
}

bool Parser::takeTag(std::string_view line)
{
    const std::string_view tag = takeUntil(line, ':');
    if (tag == "#EXTINF") {
        const std::string_view seconds = trimmed(line).substr(0, trimmed(line).find_first_of(", "));
        if (seconds == "-1")
            return refuse(StreamFailure::Unsupported, "it is a list of titles or stations");
        m_duration = toNumber(seconds, 0.0, longestSegment);
        return m_duration.has_value();
    }
    if (tag == "#EXT-X-TARGETDURATION") {
        m_list.targetDuration = toNumber(line, 0.0, longestSegment).value_or(0);
    } else if (tag == "#EXT-X-MEDIA-SEQUENCE" && m_list.segments.empty()) {
        const std::optional<int64_t> first = toNumber(line, -largestNumber, largestNumber);
        m_firstSequence = first.value_or(0);
        return first.has_value();
    } else if (tag == "#EXT-X-BYTERANGE") {
        return takeByteRange(line);
    } else if (tag == "#EXT-X-KEY") {
        return takeKey(attributesOf(line));
    } else if (tag == "#EXT-X-DISCONTINUITY") {
        m_segment.discontinuity = true;
    } else if (tag == "#EXT-X-PROGRAM-DATE-TIME") {
        m_segment.date = parseDate(line);
    } else if (tag == "#EXT-X-ENDLIST") {
        m_list.ended = true;
    } else if (tag == "#EXT-X-STREAM-INF") {
        m_variant = attributesOf(line);
    } else if (tag == "#EXT-X-MEDIA") {
        if (Attributes media = attributesOf(line); media["TYPE"] == "AUDIO") {
            m_groups.insert(media["GROUP-ID"]);
            if (media["URI"].empty())
                m_groupsWithin.insert(media["GROUP-ID"]);
        }
    } else if (tag == "#EXT-X-MAP") {
        return refuse(StreamFailure::Unsupported, "its segments are fragments of MP4");
    }
    return true;
}

bool Parser::takeUri(std::string_view uri)
{
    if (std::optional<Attributes> variant = std::exchange(m_variant, std::nullopt)) {
        const uint64_t bandwidth = toNumber<uint64_t>((*variant)["BANDWIDTH"], 0, largestNumber).value_or(0);
        m_list.variants.push_back({std::string(uri), bandwidth, std::string((*variant)["CODECS"])});
        m_groupOfVariant.push_back((*variant)["AUDIO"]);
        return true;
    }
    if (!m_duration)
        return refuse(StreamFailure::Damaged, "a segment has no #EXTINF");

    Segment segment = std::exchange(m_segment, {});
    segment.uri = uri;
    segment.sequence = m_firstSequence + int64_t(m_list.segments.size());
    segment.duration = *std::exchange(m_duration, std::nullopt);
    segment.key = m_key;
    if (!m_list.segments.empty()) {
        const Segment &last = m_list.segments.back();
        segment.start = m_list.duration();
        if (!segment.date && last.date)
            segment.date = *last.date + last.duration;
    }
    m_list.segments.push_back(std::move(segment));
    return true;
}

/// "length@offset"; without an offset it follows the range before.
bool Parser::takeByteRange(std::string_view value)
{
    const Segment *last = m_list.segments.empty() ? nullptr : &m_list.segments.back();
    m_segment.length = toNumber<uint64_t>(takeUntil(value, '@'), 1, largestNumber);
    const std::optional<uint64_t> offset = !value.empty() ? toNumber<uint64_t>(value, 0, largestNumber)
                                           : last         ? last->offset + last->length.value_or(0)
                                                          : 0;
    m_segment.offset = offset.value_or(0);
    return m_segment.length && offset && *offset <= largestNumber;
}

bool Parser::takeKey(Attributes attributes)
{
    if (attributes["METHOD"] == "NONE") {
        m_key = nullptr;
        return true;
    }
    const std::string_view format = attributes["KEYFORMAT"];
    if (attributes["METHOD"] != "AES-128" || (!format.empty() && format != "identity"))
        return refuse(StreamFailure::Unsupported, "it is protected in another way than with AES-128");
    m_key = std::make_shared<Key>(Key{std::string(attributes["URI"]), parseIv(attributes["IV"])});
    return !m_key->uri.empty() && (m_key->iv || attributes["IV"].empty());
}

bool Parser::refuse(StreamFailure failure, const std::string &text)
{
    m_list = {};
    m_list.failure = failure;
    m_list.failureText = text;
    return false;
}

} // namespace

Playlist Playlist::parse(std::string_view text)
{
    return Parser().parse(text);
}

const Segment &Playlist::segmentAt(double seconds) const
{
    constexpr double rounding = 0.001;
    const auto startsLater = [](double time, const Segment &segment) { return time < segment.start; };
    return *std::prev(
        std::upper_bound(segments.begin() + 1, segments.end(), seconds + rounding, startsLater));
}

const Segment *Playlist::find(int64_t sequence) const
{
    const int64_t index = sequence - segments.front().sequence;
    return index >= 0 && index < int64_t(segments.size()) ? &segments[index] : nullptr;
}

void Playlist::continueTimes(const Playlist &before)
{
    const auto known = std::find_if(segments.begin(), segments.end(),
                                    [&](const Segment &each) { return before.find(each.sequence); });
    const double shift =
        known == segments.end() ? before.duration() : before.find(known->sequence)->start - known->start;
    for (Segment &segment : segments)
        segment.start += shift;
}

std::optional<double> Playlist::timeOfDate(double date) const
{
    std::optional<double> time;
    for (const Segment &segment : segments) {
        if (!segment.date)
            continue;
        time = segment.start + std::clamp(date - *segment.date, 0.0, segment.duration);
        if (date < *segment.date + segment.duration)
            break;
    }
    return time;
}

std::optional<double> parseDate(std::string_view text)
{
    text = trimmed(text);
    const auto year = toNumber(takeUntil(text, '-'), 1900, 9999);
    const auto month = toNumber(takeUntil(text, '-'), 1, 12);
    const auto day = toNumber(takeUntil(text, 'T'), 1, 31);
    const auto hour = toNumber(takeUntil(text, ':'), 0, 23);
    const auto minute = toNumber(takeUntil(text, ':'), 0, 59);
    std::string_view zone = text.substr(std::min(text.find_first_of("Z+-"), text.size()));
    const auto second = toNumber(text.substr(0, text.size() - zone.size()), 0.0, 61.0);
    if (!year || !month || !day || !hour || !minute || !second)
        return std::nullopt;

    std::tm fields{};
    fields.tm_year = *year - 1900;
    fields.tm_mon = *month - 1;
    fields.tm_mday = *day;
    const double local = double(timegm(&fields)) + *hour * 3600 + *minute * 60 + *second;
    if (fields.tm_mday != *day)
        return std::nullopt;
    if (zone.empty() || zone == "Z")
        return local;

    const int sign = takePrefix(zone, "-") ? -1 : takePrefix(zone, "+") ? 1 : 0;
    const auto hours = toNumber(zone.substr(0, 2), 0, 23);
    zone.remove_prefix(std::min<size_t>(2, zone.size()));
    takePrefix(zone, ":");
    const auto minutes = zone.empty() ? 0 : toNumber(zone, 0, 59);
    return sign && hours && minutes ? std::optional(local - sign * (*hours * 3600 + *minutes * 60))
                                    : std::nullopt;
}

} // namespace velmo::hls

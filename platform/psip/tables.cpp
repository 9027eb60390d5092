/*
 * Turns the bodies of PSIP sections into plain structs. Fields are read strictly in the order of
 * their bytes, so even an unused one must be read or skipped to reach the next. Damage in a
 * table's own lengths discards the whole table, while damage inside a long name or a rating costs
 * just that text. For an event, readEit gathers the advisory descriptors, readRating collects
 * their numbers and words, and usRating makes the label.
 */
#include "tables.h"

#include "text.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <set>
#include <sstream>

namespace velmo::psip {

using transport::Reader;

namespace {

/// Every table begins with its protocol version, and another than 0 may be laid out in any way.
bool hasKnownVersion(Reader &body)
{
    return body.number(1) == 0 && !body.failed();
}

// The fields are read without a check of their own; this one question at the end covers them.
template <class Value>
std::optional<Value> unlessFailed(const Reader &body, Value value)
{
    return body.failed() ? std::nullopt : std::optional(std::move(value));
}

/// What the descriptors with this tag hold. Nothing when the list is damaged.
std::optional<std::vector<Reader>> findDescriptors(Reader list, unsigned wanted)
{
    std::vector<Reader> found;
    while (list.size() > 0) {
        const unsigned tag = list.number(1);
        const Reader content = list.take(list.number(1));
        if (tag == wanted)
            found.push_back(content);
    }
    return unlessFailed(list, found);
}

/// What a value means in a dimension of the US rating region.
struct Rating {
    unsigned dimension, value;
    const char *name;
};

/// The strictest first.
constexpr Rating tvRatings[] = {{0, 5, "TV-MA"}, {0, 4, "TV-14"}, {0, 3, "TV-PG"},
                                {0, 2, "TV-G"},  {5, 2, "TV-Y7"}, {5, 1, "TV-Y"}};
constexpr Rating filmRatings[] = {{7, 8, "NR"},    {7, 7, "X"},  {7, 6, "NC-17"}, {7, 5, "R"},
                                  {7, 4, "PG-13"}, {7, 3, "PG"}, {7, 2, "G"}};

/// Fantasy violence, dialogue, language, sex and violence.
constexpr Rating contents[] = {{6, 1, "FV"}, {1, 1, "D"}, {2, 1, "L"}, {3, 1, "S"}, {4, 1, "V"}};

using Names = std::set<std::string>;

/// The contents in those words that say nothing else: L and V of "TV-14 LV".
Names contentsIn(std::string words)
{
    // "TV-14 LV" becomes the words TV, 14 and LV. The unsigned char keeps isalnum defined for
    // bytes above 0x7F.
    std::replace_if(
        words.begin(), words.end(), [](unsigned char letter) { return !std::isalnum(letter); }, ' ');
    std::istringstream stream(words);
    Names all;
    for (std::string word; stream >> word;) {
        Names found;
        // FV stands first in the table so that it is found whole; V tried earlier would leave an F
        // behind. A word counts only if nothing is left of it: LV is used up, but TV keeps its T,
        // so its V is dropped.
        for (const Rating &content : contents) {
            if (const size_t at = word.find(content.name); at != std::string::npos) {
                word.erase(at, std::strlen(content.name));
                found.insert(content.name);
            }
        }
        if (word.empty())
            all.merge(found);
    }
    return all;
}

/// The strictest of each scale, as in "TV-14-LV, R". Parental limits go by the ratings, so these come from
/// the numbers alone: the words are free text, such as "Rated R".
std::string usRating(const std::set<std::pair<unsigned, unsigned>> &numbers, const std::string &words)
{
    const auto isGiven = [&](const Rating &rating) {
        return numbers.count({rating.dimension, rating.value}) > 0;
    };
    const Names inWords = contentsIn(words);
    std::string letters;
    // A letter may come from a number or from the words, and appears once, in the order of the
    // table.
    for (const Rating &content : contents)
        if (isGiven(content) || inWords.count(content.name))
            letters += (letters.empty() ? "-" : "") + std::string(content.name);

    std::string text;
    // The letters join the first rating that is found and no other; with no rating in either scale
    // they are lost and the result is empty.
    const auto appendStrictest = [&](const auto &scale) {
        const auto strictest = std::find_if(std::begin(scale), std::end(scale), isGiven);
        if (strictest != std::end(scale))
            text += text.empty() ? strictest->name + letters : std::string(", ") + strictest->name;
    };
    appendStrictest(tvRatings);
    appendStrictest(filmRatings);
    return text;
}

/// What content advisory descriptors say for the US or, where none does, the first region's words.
std::string readRating(const std::vector<Reader> &advisories)
{
    constexpr unsigned usRegion = 1;
    std::set<std::pair<unsigned, unsigned>> usNumbers;
    std::string usWords, firstWords;
    for (Reader advisory : advisories) {
        for (unsigned regions = advisory.number(1) & 0x3F; regions > 0; --regions) {
            const bool isUs = advisory.number(1) == usRegion;
            for (unsigned dimensions = advisory.number(1); dimensions > 0; --dimensions) {
                // The high byte is the dimension and the low four bits are the value: 0x0705 gives
                // {7, 5}, an R. Other regions are read too, just to get past them.
                const unsigned rated = advisory.number(2);
                if (isUs)
                    usNumbers.emplace(rated >> 8, rated & 0x0F);
            }
            const std::string words = readText(advisory.take(advisory.number(1))).value_or("");
            if (isUs)
                usWords += ' ' + words;
            if (firstWords.empty())
                firstWords = words;
        }
    }
    // A US advisory of words alone, such as "Rated R", makes no label, so the first words are
    // shown as they stand.
    const std::string us = usRating(usNumbers, usWords);
    return us.empty() ? firstWords : us;
}

} // namespace

std::optional<SystemTime> readStt(Reader body)
{
    if (!hasKnownVersion(body))
        return std::nullopt;
    SystemTime time;
    time.gps = body.number(4);
    time.gpsOffset = uint8_t(body.number(1));
    // The low five bits are enough for a day up to 31; the bits above them are dropped.
    time.summerTimeDay = body.number(1) & 0x1F;
    time.summerTimeHour = uint8_t(body.number(1));
    return unlessFailed(body, time);
}

std::optional<GuidePids> readMgt(Reader body)
{
    if (!hasKnownVersion(body))
        return std::nullopt;
    GuidePids pids;
    // The count may be as high as 65535, so the loop gives up at the first failure.
    for (unsigned tables = body.number(2); tables > 0 && !body.failed(); --tables) {
        const unsigned type = body.number(2);
        // The null PID has all 13 bits set and so serves as the mask.
        const unsigned pid = body.number(2) & transport::nullPid;
        body.skip(5); // its version and size
        body.skip(body.number(2) & 0xFFF);
        // The offset of the type in its range is k: 0x102 is EIT-2 and 0x202 its ETT. Other types
        // are passed over, now that their bytes have been read.
        if (type >= 0x100 && type < 0x180)
            pids.events[type - 0x100] = pid;
        else if (type >= 0x200 && type < 0x280)
            pids.texts[type - 0x200] = pid;
    }
    return unlessFailed(body, pids);
}

std::optional<std::vector<VirtualChannel>> readVct(Reader body)
{
    constexpr unsigned extendedNameTag = 0xA0;
    constexpr unsigned dataService = 4;
    if (!hasKnownVersion(body))
        return std::nullopt;
    std::vector<VirtualChannel> channels(body.number(1));
    for (VirtualChannel &channel : channels) {
        for (int unit = 0; unit < 7; ++unit)
            channel.shortName += char16_t(body.number(2));
        // Ten bits each for major and minor, below four that are ignored: 0xF01401 is channel 5-1.
        const uint32_t number = body.number(3);
        channel.major = number >> 10 & 0x3FF;
        channel.minor = number & 0x3FF;
        body.skip(7); // modulation, carrier and transport stream
        channel.programNumber = uint16_t(body.number(2));
        const unsigned flags = body.number(2);
        // Both bits are needed: a channel with 0x1000 alone stays in the guide.
        const bool isHiddenFromGuide = flags & 0x1000 && flags & 0x0200;
        channel.belongsInGuide = !isHiddenFromGuide && (flags & 0x3F) != dataService;
        channel.sourceId = uint16_t(body.number(2));

        const auto names = findDescriptors(body.take(body.number(2) & 0x3FF), extendedNameTag);
        if (!names)
            return std::nullopt;
        channel.longName = names->empty() ? "" : readText(names->front()).value_or("");
    }
    return unlessFailed(body, channels);
}

std::optional<std::vector<Event>> readEit(Reader body)
{
    constexpr unsigned contentAdvisoryTag = 0x87;
    if (!hasKnownVersion(body))
        return std::nullopt;
    std::vector<Event> events(body.number(1));
    for (Event &event : events) {
        event.id = body.number(2) & 0x3FFF;
        event.start = body.number(4);
        const uint32_t textAndLength = body.number(3);
        // Two bits, then twenty: 0x100E10 announces a text and gives a length of 3600.
        event.announcesText = textAndLength >> 20 & 3;
        event.length = textAndLength & 0xFFFFF;

        const std::optional<std::string> title = readText(body.take(body.number(1)));
        const auto advisories = findDescriptors(body.take(body.number(2) & 0xFFF), contentAdvisoryTag);
        if (!title || !advisories)
            return std::nullopt;
        event.title = *title;
        event.rating = readRating(*advisories);
    }
    return unlessFailed(body, events);
}

std::optional<ExtendedText> readEtt(Reader body)
{
    if (!hasKnownVersion(body))
        return std::nullopt;
    const uint32_t id = body.number(4);
    // The text fills the rest of the body. For an event, the id equals what ExtendedText::idOf
    // builds: source 3 and event 5 give 0x00030016.
    const std::optional<std::string> text = readText(body);
    return text ? std::optional(ExtendedText{id, *text}) : std::nullopt;
}

} // namespace velmo::psip

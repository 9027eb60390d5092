/*
 * Turns rating texts into numbers that can be compared and tests a programme against the parental
 * limits. One table gives each level its number and its name on the TV and film scales;
 * ratingStringToNumber() expects names parted by commas, the form cleanRating() makes of looser
 * spellings. isRatingGranted() compares on each scale by itself, and both must agree.
 */
#include "devicesettings.h"

#include <basekit/logger.h>

namespace velmo {
namespace {

struct Level {
    /// By DeviceSettings::RatingTypes.
    const char *names[2];
    unsigned number;
};

// The numbers rise with the level, since limits are compared by >=. NR ranks highest, so only a
// limit that names NR admits it.
constexpr Level levels[] = {
    {{"TV-Y", nullptr}, 0x1},   {{"TV-Y7", nullptr}, 0x2},  {{"TV-G", "G"}, 0x10},
    {{"TV-PG", "PG"}, 0x20},    {{"TV-14", "PG-13"}, 0x30}, {{"TV-MA", "R"}, 0x40},
    {{nullptr, "NC-17"}, 0x50}, {{nullptr, "X"}, 0x60},     {{"TV-NR", "NR"}, 0x8000},
};

/// Applied in this order.
constexpr std::pair<const char *, const char *> replacements[] = {
    {" ", ""},    {"(", ","},      {")", ","},      {"NA", ""},        {"TV-NONE", ""},   {"NONE", ""},
    {"N/A", ""},  {"TVY", "TV-Y"}, {"TVG", "TV-G"}, {"TVPG", "TV-PG"}, {"TV14", "TV-14"}, {"TVMA", "TV-MA"},
    {"-D", ",D"}, {"-L", ",L"},    {"-S", ",S"},    {"-V", ",V"},      {"-FV", ",FV"},
};

} // namespace

QString DeviceSettings::cleanRating(const QString &rating)
{
    if (rating.isEmpty())
        return "";
    logDebug() << "cleanRating input:" << rating;
    QString cleaned = rating;
    // With the spaces gone first, "TV 14 (D)" becomes "TV14(D)", then "TV14,D," and at last
    // "TV-14,D,".
    for (const auto &[before, after] : replacements)
        cleaned.replace(before, after);
    logDebug() << "cleanRating output:" << cleaned;
    return cleaned;
}

unsigned DeviceSettings::ratingStringToNumber(const QString &rating, RatingTypes type)
{
    logDebug() << "ratingStringToNumber input:" << rating << " format:" << int(type);
    const QStringList parts = rating.toUpper().split(',');
    unsigned number = 0;
    for (const Level &level : levels) {
        if (level.names[type] && parts.contains(level.names[type]))
            number |= level.number;
    }
    logDebug() << "ratingStringToNumber output:" << number;
    return number;
}

bool DeviceSettings::isRatingGranted(const QString &ratingStream, const QString &ratingEPG) const
{
    const QString tvLimit = m_lastSeen[ParentalTVGuidelines].toString();
    const QString filmLimit = m_lastSeen[ParentalTVMPAA].toString();
    if ((tvLimit.isEmpty() && filmLimit.isEmpty()) || (ratingStream.isEmpty() && ratingEPG.isEmpty()))
        return true;

    logDebug() << "check if rating granted. ratingStream:" << ratingStream << " ratingEPG:" << ratingEPG;
    const auto isWithin = [&](const QString &limit, RatingTypes scale) {
        const unsigned stream = ratingStringToNumber(ratingStream, scale);
        const unsigned guide = ratingStringToNumber(ratingEPG, scale);
        // The guide's rating counts only where the stream's has no known name on this scale. With
        // the limit TV-PG (0x20), a TV-14 stream (0x30) is refused even if the guide says TV-G.
        return ratingStringToNumber(limit, scale) >= (stream ? stream : guide);
    };
    const bool granted = isWithin(tvLimit, RatingTypeTV) && isWithin(filmLimit, RatingTypeMPAA);
    logDebug() << (granted ? "rating granted." : "rating not granted.");
    return granted;
}

} // namespace velmo

/*
 * Supplies a fixed channel list in place of the result of a real scan. The rows are compile-time
 * constants, and nullScannerList() builds fresh variant records from them on each call, so callers
 * can change what they get without affecting the next call. The table is kept compact, with
 * frequencies in whole megahertz and audio in fixed slots; the conversion to the record's form
 * happens in the loop.
 */
#include "nullscannerlist.h"

#include <basekit/logger.h>
#include <kvtree/json.h>

#include <QFile>

namespace velmo {

namespace {

struct Audio {
    const char *language;
    uint pid;
};

// One programme per row, so the frequency is repeated for programmes that share a transponder.
// Rows are filled by position: a new field in the middle would shift the values after it.
struct Channel {
    uint megahertz;
    const char *virtualChannelId;
    uint program;
    const char *name;
    int sourceId;
    uint videoPid;
    /// The unused ones have PID 0.
    Audio audio[4];
};

// Channel numbers are unique across the table but can't be worked out from the frequency: 617 MHz
// carries both 9.1 and 5.2. Names and languages are passed on exactly as written, including
// trailing spaces and empty languages.
constexpr Channel channels[] = {
    {177, "7.1", 1, "WABC-DT", 1, 49, {{"eng", 52}, {"spa", 53}}},
    {177, "7.2", 2, "LivWell", 2, 65, {{"eng", 68}}},
    {177, "7.3", 3, "LIVWELL", 3, 81, {{"eng", 84}}},
    {201, "11.1", 3, "PIX11", 1, 49, {{"eng", 52}, {"spa", 53}}},
    {201, "11.2", 4, "Antenna", 2, 65, {{"eng", 68}}},
    {201, "11.3", 5, "ThisTV", 3, 81, {{"eng", 84}}},
    {213, "13.2", 3, "KIDS", 2, 49, {{"eng", 52}}},
    {213, "13.3", 4, "V-ME", 3, 65, {{"spa", 68}}},
    {213, "13.1", 5, "WNET-HD", 1, 81, {{"eng", 84}, {"eng", 85}}},
    {527, "23.1", 1, "MEXI", 16, 49, {{"", 50}}},
    {527, "23.2", 2, "TVC LAT", 17, 65, {{"", 66}}},
    {527, "23.3", 3, "SAB TV", 18, 81, {{"", 82}}},
    {527, "23.4", 4, "SWAGAT", 19, 97, {{"", 98}}},
    {533, "25.1", 3, "WNYE1", 1, 49, {{"eng", 52}}},
    {533, "25.2", 4, "WNYE2", 2, 65, {{"eng", 68}}},
    {557, "4.1", 3, "WNBC   ", 1, 49, {{"eng", 52}, {"spa", 53}}},
    {557, "4.2", 4, "COZI-TV", 2, 65, {{"eng", 68}}},
    {563, "66.1", 3, "WFME-TV", 1, 49, {{"eng", 52}}},
    {563, "66.2", 4, "WFME-FM", 2, 65, {{"eng", 68}}},
    {563, "66.3", 5, "KEAR-AM", 3, 65, {{"eng", 84}}},
    {563, "66.4", 6, "MIND-TV", 7, 97, {{"eng", 100}}},
    {563, "66.5", 7, "Foreign", 4, 65, {{"eng", 116}}},
    {563, "66.6", 8, "RTI", 5, 65, {{"eng", 132}}},
    {563, "66.7", 9, "NOAA", 6, 65, {{"eng", 148}}},
    {569, "68.1", 1, "WFUT-DT", 1, 49, {{"spa", 52}}},
    {569, "68.2", 2, "WXTV-DT", 2, 65, {{"eng", 68}}},
    {575, "31.1", 3, "ION", 31, 49, {{"", 52}}},
    {575, "31.2", 4, "qubo", 32, 65, {{"engeng", 68}, {"spaspa", 69}}},
    {575, "31.3", 5, "IONLife", 33, 81, {{"eng", 84}}},
    {575, "31.4", 6, "ShopTV", 34, 97, {{"eng", 100}}},
    {575, "31.201", 201, "RedZone", 214, 447, {{"eng", 448}}},
    {587, "2.1", 1, "WCBS-HD", 1, 49, {{"eng", 52}, {"spa", 53}}},
    {587, "2.2", 2, "CBSNY+ ", 2, 65, {{"eng", 68}}},
    {593, "34.3", 3, "WPXO-D3", 1, 65, {{"", 66}}},
    {593, "34.2", 2, "WPXO-D2", 2, 49, {{"", 50}}},
    {593, "34.1", 1, "WPXO-D1", 3, 75, {{"", 76}}},
    {605, "47.3", 5, "Soi    ", 5, 81, {{"spa", 84}}},
    {605, "47.1", 3, "WNJU-HD", 3, 49, {{"spa", 52}}},
    {605, "47.2", 4, "Exitos ", 4, 65, {{"spa", 68}}},
    {617, "9.1", 3, "WWOR-TV", 3, 49, {{"eng", 52}, {"spa", 53}}},
    {617, "5.2", 4, "WNYW   ", 4, 65, {{"eng", 68}}},
    {617, "9.3", 5, "BOUNCE ", 5, 81, {{"eng", 84}}},
    {629, "41.1", 1, "WXTV-DT", 1, 49, {{"spa", 52}}},
    {629, "41.2", 2, "WFUT-DT", 2, 65, {{"spa", 68}}},
    {653, "5.1", 3, "WNYW   ", 3, 49, {{"eng", 52}, {"spa", 53}}},
    {653, "9.2", 4, "WWOR-TV", 4, 65, {{"eng", 68}}},
    {665, "46.1", 1, "WMBQ 1", 16, 49, {{"", 52}}},
    {665, "46.2", 2, "WMBQ 2", 17, 65, {{"", 68}}},
    {665, "46.3", 3, "WMBQ 3", 18, 81, {{"", 84}}},
    {665, "46.4", 4, "WMBQ 4", 19, 97, {{"", 100}}},
    {695, "50.1", 1, "NJTV-HD", 1, 49, {{"eng", 52}, {"fra", 53}, {"spa", 54}, {"fra", 56}}},
};

} // namespace

QVariantList nullScannerList()
{
    QVariantList list;
    for (const Channel &channel : channels) {
        QVariantList audio;
        for (const Audio &stream : channel.audio) {
            // A row with {{"eng", 68}} gives a single audio entry; without this test it would also
            // get three empty ones.
            if (stream.pid != 0)
                audio << QVariantMap{{"lang", stream.language}, {"pid", stream.pid}};
        }
        // The frequency goes out as text in Hz, so 177 becomes "177000000". The product is
        // computed as a 32-bit unsigned value, which has room for frequencies up to 4294 MHz.
        list << QVariantMap{
            {"audio", audio},
            {"frequency", QString::number(channel.megahertz * 1'000'000)},
            {"program_id", channel.program},
            {"service_name", channel.name},
            {"source_id", QString::number(channel.sourceId)},
            {"video", QVariantMap{{"pid", channel.videoPid}}},
            {"virtual_channel_id", channel.virtualChannelId},
        };
    }
    return list;
}

} // namespace velmo

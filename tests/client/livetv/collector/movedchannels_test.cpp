/*
 * Gives movedChannels a stored channel list and a received channel table, and expects a map from
 * the id of each channel whose programme number has changed to its new number.
 */
#include "livetv/collector/movedchannels.h"

#include <support/testing.h>

namespace velmo::test {
namespace {

TEST(MovedChannels, AreRecognisedByNumberAndAbove99BySource)
{
    const auto stored = [](const char *id, uint program, int source) {
        Service service;
        service.virtualChannelId = id;
        service.programNumber = program;
        service.sourceId = source;
        return service;
    };
    const auto listed = [](unsigned major, unsigned minor, unsigned program, unsigned source) {
        B_PSIP_Channel channel;
        channel.major = uint16_t(major);
        channel.minor = uint16_t(minor);
        channel.programNumber = uint16_t(program);
        channel.sourceId = uint16_t(source);
        return channel;
    };
    const struct {
        const char *name;
        std::vector<Service> stored;
        std::vector<B_PSIP_Channel> table;
        // Channels are matched by major and minor number, so swapped sources alone move nothing.
        // 0x3F0 is 1008, above 99, so there 79.1 is found by its source 7 and gets programme 5,
        // while a source of 0 matches nothing. A number listed twice has not moved as long as one
        // entry still has the stored programme, and programme 0 or a missing entry is no move
        // either.
        QVariantMap moved;
    } cases[] = {
        {"nothing has changed",
         {stored("4.1", 1, 1), stored("4.3", 2, 2)},
         {listed(4, 1, 1, 1), listed(4, 3, 2, 2)},
         {}},
        {"two have changed places",
         {stored("4.1", 1, 1), stored("4.3", 2, 2)},
         {listed(4, 1, 2, 1), listed(4, 3, 1, 2)},
         {{"4.1", 2u}, {"4.3", 1u}}},
        {"only the sources have",
         {stored("4.1", 1, 1), stored("4.3", 2, 2)},
         {listed(4, 1, 1, 2), listed(4, 3, 2, 1)},
         {}},
        {"a large number",
         {stored("79.1", 1, 7)},
         {listed(0x3F0, 702, 5, 7), listed(79, 2, 1, 8)},
         {{"79.1", 5u}}},
        {"a large number without a source", {stored("79.1", 1, 0)}, {listed(0x3F0, 702, 5, 0)}, {}},
        {"a number listed twice", {stored("4.1", 1, 1)}, {listed(4, 1, 9, 1), listed(4, 1, 1, 1)}, {}},
        {"off the air", {stored("4.1", 1, 1), stored("4.3", 2, 2)}, {listed(4, 1, 0, 1)}, {}},
    };
    for (const auto &[name, channels, table, moved] : cases)
        EXPECT_EQ(movedChannels(channels, table), moved) << name;
}

} // namespace
} // namespace velmo::test

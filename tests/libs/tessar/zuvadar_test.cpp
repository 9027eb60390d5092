#include <tessar/zuvadar.h>

#include <support/testing.h>

#include <thread>

namespace {

std::vector<uint32_t> released;
std::thread::id releasingThread;

void release(ZuvadARPacket *packet)
{
    released.push_back(packet->packetLength);
    releasingThread = std::this_thread::get_id();
}

TEST(CloudLibrary, GivesEveryPacketBackOnceBeforeItHasStopped)
{
    ZuvadARConfig config{};
    config.packetReleaseCallback = release;
    EXPECT_EQ(ZuvadAR_Start(&config), 1);
    EXPECT_FALSE(ZuvadAR_IsStarted());

    config.configVersion = 1;
    ASSERT_EQ(ZuvadAR_Start(&config), 0);
    EXPECT_NE(ZuvadAR_Start(&config), 0);
    EXPECT_TRUE(ZuvadAR_IsStarted());

    std::vector<uint32_t> fed;
    ZuvadARPacket packet{};
    for (; packet.packetLength < 1000; ++packet.packetLength) {
        fed.push_back(packet.packetLength);
        EXPECT_EQ(ZuvadAR_FeedZuvadARData(&packet), 0);
    }
    ZuvadAR_FeedZuvadARData(nullptr);
    ZuvadAR_Stop();

    EXPECT_FALSE(ZuvadAR_IsStarted());
    EXPECT_NE(ZuvadAR_FeedZuvadARData(&packet), 0);
    EXPECT_EQ(released, fed);
    EXPECT_NE(releasingThread, std::this_thread::get_id());
}

} // namespace

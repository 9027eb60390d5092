#include "network/brcmnetworkmanager.h"

#include "network/accesspoints.h"
#include "settings/localsettings.h"

#include <netapp/commands.h>
#include <support/testing.h>

namespace velmo::test {
namespace {

using Manager = NetworkManager;

class BoxNetwork : public testing::Test {
protected:
    void start()
    {
        manager.emplace(settings);
        QObject::connect(&*manager, &Manager::networkDown, [this] { ++downs; });
        EXPECT_EQ(manager->readIpv4Addr(), "N/A");
        ASSERT_TRUE(waitUntil([this] { return manager->readConfiguredInterface() != Manager::NoneIface; }));
    }
    bool comesUp()
    {
        return waitUntil([this] { return manager->readNetworkState(); });
    }
    void join(const QString &ssid, const QString &password)
    {
        manager->setNetworkConfig(Manager::WirelessIface, Manager::StaticIp, "10.0.0.2", {}, {}, {}, ssid,
                                  password, Manager::AuthGuess);
    }

    LocalSettings settings{"/.velmo"};
    std::optional<BrcmNetworkManager> manager;
    int downs = 0;
};

TEST_F(BoxNetwork, ReadsTheRealAddressAndOnlyPretendsToChangeIt)
{
    start();
    ASSERT_TRUE(comesUp());
    EXPECT_EQ(downs, 0) << "what has never been up";
    EXPECT_EQ(manager->readIpv4Addr() + '/' + manager->readMask(), "198.51.100.10/255.255.255.0");
    EXPECT_EQ(manager->readEthernetMacAddr(), "02:00:5e:10:00:01");
    EXPECT_EQ(settings.getNetworkConfig().size(), 9);

    manager->setNetworkConfig(Manager::WiredIface, Manager::StaticIp, "10.0.0.2", "255.0.0.0", "10.0.0.1",
                              "nonsense", {}, {}, Manager::AuthNone);
    EXPECT_FALSE(manager->readNetworkState());
    EXPECT_EQ(downs, 1);
    ASSERT_TRUE(comesUp());
    EXPECT_EQ(manager->readIpv4Addr() + ' ' + manager->readGateway(), "10.0.0.2 10.0.0.1");
    EXPECT_EQ(manager->readPrimaryNameserver(), "");
}

TEST_F(BoxNetwork, AListedNameLeadsBackToItsBytesAlsoAfterARestart)
{
    netapp::execute({"wifi", "add", "Caf\xe9", "latin"});
    start();
    manager->startScan();
    ASSERT_TRUE(waitUntil([&] { return !manager->readAccessPoints().isEmpty(); }));
    join(manager->readAccessPoints()[0].toMap()["ssid"].toString(), "latin");
    ASSERT_TRUE(comesUp());
    EXPECT_EQ(manager->readIpv4Addr(), "198.51.100.10");
    EXPECT_EQ(manager->readSignalStrength(), 100);

    start();
    EXPECT_TRUE(comesUp());
}

TEST_F(BoxNetwork, TellsAWrongPasswordFromAnAbsentNetworkWhichItJoinsWhenThatAppears)
{
    netapp::execute({"wifi", "add", "home", "right"});
    start();
    join("home", "wrong");
    EXPECT_TRUE(waitUntil([&] { return manager->readWifiState() == Manager::WrongPassword; }));
    join("attic", "right");
    EXPECT_TRUE(waitUntil([&] { return manager->readWifiState() == Manager::GeneralFailure; }));

    netapp::execute({"wifi", "add", "attic", "right"});
    ASSERT_TRUE(comesUp());
    EXPECT_EQ(manager->readWifiState(), Manager::NoError);
    // The cable is of no concern now.
    netapp::execute({"cable", "off"});
    runFor(100ms);
    EXPECT_TRUE(manager->readNetworkState());
}

TEST(AccessPoints, AreListedOnceAndTheStrongestFirst)
{
    const struct {
        const char *ssid;
        int level, security;
    } found[] = {{"a", 2, 6}, {"", 4, 6}, {"a", 4, 6}, {"c", 2, 8}, {"x", 4, 2}, {"a", 1, 3}};
    std::vector<NETAPP_WIFI_AP_INFO> records;
    for (const auto &[ssid, level, security] : found) {
        qstrcpy(records.emplace_back().ssid, ssid);
        records.back().signalLevel = level;
        records.back().security = NETAPP_WIFI_SECURITY(security);
    }
    QStringList listed;
    for (const QVariant &point : listAccessPoints(records.data(), records.size()))
        listed << QVariant(point.toMap().values()).toStringList().join(' ');
    EXPECT_EQ(listed.join(", "), "0 100 x, 1 50 c, 5 50 a, 2 25 a");
}

} // namespace
} // namespace velmo::test

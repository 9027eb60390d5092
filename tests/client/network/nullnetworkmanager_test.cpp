#include "network/nullnetworkmanager.h"

#include "clienttest.h"
#include "settings/localsettings.h"

#include <QQmlEngine>
#include <QSignalSpy>

using namespace velmo;
using namespace velmo::test;

TEST(NullNetworkManager, ComesUpByItselfOnceSetUpHasReachedTheNetwork)
{
    LocalSettings *settings = Application::instance()->localSettings();
    settings->setFtuInitialState(LocalSettings::RESOLUTION_CONFIGURATION);
    NullNetworkManager early(*client().localSettings());
    settings->setFtuInitialState(LocalSettings::NETWORK_CONFIGURATION);
    NullNetworkManager late(*client().localSettings());
    QSignalSpy earlyUp(&early, &NetworkManager::networkUp), lateUp(&late, &NetworkManager::networkUp);

    ASSERT_TRUE(lateUp.wait(patience.count()));
    EXPECT_EQ(earlyUp.size(), 0);

    QQmlEngine engine;
    QQmlEngine::setObjectOwnership(&early, QQmlEngine::CppOwnership);
    engine.globalObject().setProperty("manager", engine.newQObject(&early));
    EXPECT_EQ(
        engine.evaluate(R"(manager.setNetworkConfig(0, 0, "", "", "", "", "home", "key", 5))").toVariant(),
        true);
    EXPECT_TRUE(earlyUp.wait(patience.count()));
}

TEST(NullNetworkManager, ListsTheStrongestFirstAndEqualsByNameDescending)
{
    NullNetworkManager manager(*client().localSettings());
    int ties = 0;
    for (int scan = 0; scan < 200; ++scan) {
        const QVariantList points = manager.readAccessPoints();
        for (int i = 1; i < points.size(); ++i) {
            const QVariantMap first = points[i - 1].toMap(), second = points[i].toMap();
            EXPECT_GE(first["signalStrength"].toUInt(), second["signalStrength"].toUInt());
            if (first["signalStrength"] == second["signalStrength"]) {
                EXPECT_GT(first["ssid"].toString(), second["ssid"].toString());
                ++ties;
            }
        }
    }
    EXPECT_GT(ties, 0);
}

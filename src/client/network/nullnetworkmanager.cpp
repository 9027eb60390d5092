#include "nullnetworkmanager.h"

#include "accesspoints.h"
#include "settings/localsettings.h"

#include <basekit/logger.h>

#include <algorithm>
#include <cstdlib>

namespace velmo {

namespace {

constexpr int startUpMs = 100;
constexpr int connectingMs = 3000;
constexpr int scanMs = 8000;

} // namespace

NullNetworkManager::NullNetworkManager(const LocalSettings &settings, QObject *parent)
    : NetworkManager(parent)
{
    connect(&m_scanTimer, &QTimer::timeout, this, &NetworkManager::scanComplete);
    if (settings.ftuInitialState() >= LocalSettings::NETWORK_CONFIGURATION)
        QTimer::singleShot(startUpMs, this, &NetworkManager::networkUp);
}

bool NullNetworkManager::setNetworkConfig(int, int, QString, QString, QString, QString, QString, QString,
                                          WirelessAuthType)
{
    logInfo() << "pretending to apply a network configuration";
    QTimer::singleShot(connectingMs, this, &NetworkManager::networkUp);
    return true;
}

void NullNetworkManager::startScan()
{
    if (m_scanTimer.isActive())
        logDebug() << "scan timer is active, stopping it";
    m_scanTimer.start(scanMs);
}

void NullNetworkManager::stopScan()
{
    m_scanTimer.stop();
}

QVariantList NullNetworkManager::readAccessPoints()
{
    QVariantList accessPoints;
    for (long i = 0, count = random() % 10; i < count; ++i) {
        accessPoints << QVariantMap{{"ssid", QString("Network %1").arg(i)},
                                    {"signalStrength", uint(random() % 100)},
                                    {"security", uint(random() % (AuthWpa2PskTkip + 1))}};
    }
    std::sort(accessPoints.begin(), accessPoints.end(), lessThanAccessPoints);
    return accessPoints;
}

} // namespace velmo

#include "moc_nullnetworkmanager.cpp"

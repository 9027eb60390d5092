#include "networkmanagerfactory.h"

#include "nullnetworkmanager.h"

#include <basekit/logger.h>

#include <QCoreApplication>

namespace velmo {

std::unique_ptr<NetworkManager> NetworkManagerFactory::getNetworkManager(LocalSettings &settings)
{
    const QStringList arguments = QCoreApplication::arguments();
    logInfo() << arguments;
    if (arguments.filter("--standalone").isEmpty())
        logWarning() << "this build has no manager for the platform's network, using the simulated one";
    return std::make_unique<NullNetworkManager>(settings);
}

} // namespace velmo

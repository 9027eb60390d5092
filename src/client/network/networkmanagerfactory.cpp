#include "networkmanagerfactory.h"

#include "nullnetworkmanager.h"

#include <basekit/logger.h>

#include <QCoreApplication>

namespace velmo {

NetworkManager *NetworkManagerFactory::getNetworkManager()
{
    const QStringList arguments = QCoreApplication::arguments();
    logInfo() << arguments;
    if (arguments.filter("--standalone").isEmpty())
        logWarning() << "this build has no manager for the platform's network, using the simulated one";
    return new NullNetworkManager;
}

} // namespace velmo

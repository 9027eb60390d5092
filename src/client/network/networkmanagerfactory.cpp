/*
 * Chooses between the NetApp-based manager and NullNetworkManager by looking at the command line,
 * once per call.
 */
#include "networkmanagerfactory.h"

#include "brcmnetworkmanager.h"
#include "nullnetworkmanager.h"

#include <basekit/logger.h>

#include <QCoreApplication>

namespace velmo {

std::unique_ptr<NetworkManager> NetworkManagerFactory::getNetworkManager(LocalSettings &settings)
{
    const QStringList arguments = QCoreApplication::arguments();
    logInfo() << arguments;
    // The filter matches parts of arguments, so "--standalone=1" counts as well.
    if (arguments.filter("--standalone").isEmpty())
        return std::make_unique<BrcmNetworkManager>(settings);
    return std::make_unique<NullNetworkManager>(settings);
}

} // namespace velmo

#include "appmanager.h"

#include "application.h"

#include <basekit/fileutils.h>
#include <basekit/logger.h>

namespace velmo {

void AppManager::runApp(const QString &appId, const QVariantMap &)
{
    logError() << "App" << appId << "is not installed";
}

bool AppManager::freeRequiredSize(qint64 size)
{
    const QString folder = Application::instance()->applicationsDirectory();
    qint64 available = 0;
    qint64 total = 0;
    if (!FileUtils::freeTotalSpace(folder, available, total)) {
        logError() << "Error trying to get size of the drive of: " << folder;
        return false;
    }
    if (available < size) {
        logError() << "App size is too large to be installed on: " << folder;
        return false;
    }
    return true;
}

} // namespace velmo

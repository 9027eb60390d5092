#include "directories.h"

#include <basekit/fileutils.h>
#include <basekit/logger.h>

#include <QDir>

namespace velmo {

namespace {

QString appDirectory(QString executableFolder)
{
    if (qEnvironmentVariableIsSet("RIZ2_HOME"))
        return qEnvironmentVariable("RIZ2_HOME");

    const QLatin1String developmentFolder("/src/client");
    if (executableFolder.endsWith(developmentFolder))
        executableFolder.chop(developmentFolder.size());
    return executableFolder;
}

bool make(const QString &folder, const char *failure)
{
    if (QDir(folder).exists() || QDir().mkdir(folder))
        return true;
    logFatal() << failure << folder;
    return false;
}

} // namespace

std::optional<Directories> Directories::prepare(const QString &executableFolder)
{
    Directories folders;
    folders.app = appDirectory(executableFolder);
    folders.temp = "/tmp/velmo";
    folders.user = (qgetenv("USER") == "root" ? QString() : qEnvironmentVariable("HOME")) + "/.velmo";
    folders.applications = folders.user + "/apps/";
    folders.applicationsData = folders.user + "/apps_data/";

    logInfo() << "App directory:" << folders.app;
    // Made anew: a client that was killed leaves downloads and caches there, and nobody else may own the
    // folder, and swap a download between its check and its use.
    FileUtils::deleteDir(folders.temp);
    if (!make(folders.temp, "Could not create tmp dir, aborting:"))
        return {};
    QFile::setPermissions(folders.temp, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    logInfo() << "Temp directory:" << folders.temp;
    if (!make(folders.user, "Could not create data dir, aborting:") ||
        !make(folders.applications, "Could not create applications dir, aborting:"))
        return {};
    logInfo() << "Applications directory:" << folders.applications;
    if (!make(folders.applicationsData, "Could not create applications data dir, aborting:"))
        return {};
    return folders;
}

} // namespace velmo

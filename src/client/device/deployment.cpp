/*
 * Reads the deployment's settings from a JSON file into one object for the whole process, which
 * current() hands out by reference. load() writes to that object without a lock, so it must have
 * returned before other threads call current(). The URL helpers work only on the values loaded.
 */
#include "deployment.h"

#include <basekit/logger.h>
#include <kvtree/json.h>

#include <QFile>

#include <algorithm>

namespace velmo {

namespace {

Deployment &storage()
{
    // Never destroyed: threads may still read it while the process ends.
    static auto *deployment = new Deployment;
    return *deployment;
}

} // namespace

bool Deployment::load(const QString &applicationFolder)
{
    Deployment &values = storage();
    // Cleared before the file is read, so that a failed load leaves no values from an earlier one.
    values = {};

    QFile file(applicationFolder + "/etc/deployment.json");
    json::Reader reader;
    json::Value root;
    if (!file.open(QIODevice::ReadOnly) || !reader.parse(file.readAll(), root)) {
        logError() << "cannot read" << file.fileName()
                   << (file.isOpen() ? reader.getFormattedErrorMessages() : file.errorString());
        return false;
    }
    values.serverHost = root.get("serverHost").asQString();
    values.recordingHost = root.get("recordingHost").asQString();
    values.updateServer = root.get("updateServer").asQString();
    values.pingUrls = root.get("pingUrls").toQVariant().toStringList();
    values.serviceDomains = root.get("serviceDomains").toQVariant().toStringList();
    // An empty domain would match every URL that has no host.
    values.serviceDomains.removeAll({});
    values.deviceModel = root.get("deviceModel").asQString();
    values.organizationDomain = root.get("organizationDomain").asQString();
    values.dialLaunchUrl = root.get("dialLaunchUrl").asQString();
    return true;
}

const Deployment &Deployment::current()
{
    return storage();
}

QUrl Deployment::serverUrl(const QString &path) const
{
    // The path has to start with "/", as nothing is put between it and the host.
    return "http://" + serverHost + path;
}

bool Deployment::isServiceUrl(const QUrl &url) const
{
    const QString host = url.host();
    // The added dot limits the match to whole labels: for the domain "tv.test", "box.tv.test"
    // matches but "mytv.test" does not.
    return std::any_of(serviceDomains.begin(), serviceDomains.end(),
                       [&](const QString &domain) { return host == domain || host.endsWith('.' + domain); });
}

} // namespace velmo

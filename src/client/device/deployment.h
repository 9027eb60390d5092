#pragma once

#include <QStringList>
#include <QUrl>

namespace velmo {

/// What differs from one deployment of the system to the next, as "etc/deployment.json" under the
/// application folder gives it. Loaded at start-up, before other threads exist; any thread may read it.
struct Deployment {
    /// The maker's application server, as "host" or "host:port".
    QString serverHost;
    /// The front end of the cloud recording service, in the same form.
    QString recordingHost;
    /// Scheme, host and port of the server that offers firmware.
    QUrl updateServer;
    QStringList pingUrls;
    /// The hosts under these domains may see the device's certificate and the user's account.
    QStringList serviceDomains;
    /// The model for which the device certificates are issued.
    QString deviceModel;
    QString organizationDomain;
    /// The page that a phone starts through DIAL, without a query.
    QUrl dialLaunchUrl;

    /// Replaces the current values. False, with a log line and all values empty, when the file is unusable.
    static bool load(const QString &applicationFolder);
    static const Deployment &current();

    /// The plain HTTP address of a path on the application server.
    QUrl serverUrl(const QString &path) const;
    /// Whether the URL's host is a service domain or lies under one.
    bool isServiceUrl(const QUrl &url) const;
};

} // namespace velmo

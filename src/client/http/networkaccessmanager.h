#pragma once

#include <QNetworkAccessManager>
#include <QSslConfiguration>

#include <optional>

class QNetworkDiskCache;

namespace velmo {

class DeviceInfo;
class LocalSettings;
class PersistentCookieJar;

/// Qt's manager with the box's user agent on every request, the device's certificate and the user's account
/// for the service domains only, and a log line for each failure. Used on the thread that made it.
class NetworkAccessManager : public QNetworkAccessManager {
    Q_OBJECT

public:
    /// Takes the jar and the cache over.
    NetworkAccessManager(const LocalSettings &settings, const DeviceInfo &device, PersistentCookieJar *jar,
                         QNetworkDiskCache *cache, QObject *parent = nullptr);

protected:
    QNetworkReply *createRequest(Operation operation, const QNetworkRequest &request,
                                 QIODevice *outgoingData) override;

private:
    void setUserAgent();
    const std::optional<QSslConfiguration> &sslConfiguration();

    const LocalSettings &m_settings;
    const DeviceInfo &m_device;
    QString m_userAgent;
    std::optional<QSslConfiguration> m_sslConfiguration;
};

} // namespace velmo

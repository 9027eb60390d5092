#pragma once

#include <QObject>
#include <QQmlNetworkAccessManagerFactory>

namespace velmo {

class DeviceInfo;
class LocalSettings;

/// Makes the managers through which every HTTP request of the program goes, each with a cookie jar and a
/// disk cache of its own. Any thread may ask for a manager and then owns it.
class NetworkAccessManagerFactory : public QObject, public QQmlNetworkAccessManagerFactory {
    Q_OBJECT

public:
    NetworkAccessManagerFactory(const LocalSettings &settings, const DeviceInfo &device,
                                const QString &tempDirectory);

    QNetworkAccessManager *create(QObject *parent) override;

private:
    const LocalSettings &m_settings;
    const DeviceInfo &m_device;
    const QString m_tempDirectory;
};

} // namespace velmo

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

    /// For QML. What its scripts ask for on the GUI thread may take as long as the server likes, while a
    /// picture is given up after a long silence.
    QNetworkAccessManager *create(QObject *parent) override;
    /// All its requests are given up after a long silence.
    QNetworkAccessManager *createImpatient(QObject *parent);

private:
    QNetworkAccessManager *make(QObject *parent);

    const LocalSettings &m_settings;
    const DeviceInfo &m_device;
    const QString m_tempDirectory;
};

} // namespace velmo

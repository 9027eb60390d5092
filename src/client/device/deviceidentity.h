#pragma once

#include <QSslConfiguration>

#include <optional>

namespace velmo {

/// The key and the certificate, as PEM text, with which this box proves itself to the maker's service.
struct DeviceIdentity {
    QByteArray privateKeyData;
    QByteArray certificateData;

    /// Reads the secure store, from any thread. What can't be read stays empty.
    static DeviceIdentity load();

    /// The default configuration with this identity in it. Nothing, and a log line, unless the certificate
    /// is valid at that time and was issued to a device of this model and client id.
    std::optional<QSslConfiguration> sslConfiguration(const QString &model, const QString &clientId,
                                                      const QDateTime &time) const;
};

} // namespace velmo

/*
 * Fetches the device's private key and certificate from the secure store and builds a TLS
 * configuration from them. load() only copies the bytes; parsing and checking wait until
 * sslConfiguration(), which takes the model, client id and time from its caller. Each check there
 * that fails ends with an empty result, so a configuration is returned only after all of them have
 * passed.
 */
#include "deviceidentity.h"

#include <basekit/logger.h>
#include <nexus/memory.h>
#include <securestore/drm.h>

#include <QDateTime>
#include <QRegularExpression>
#include <QSslKey>

namespace velmo {

namespace {

// Asks the store twice: first without a buffer, to learn the size, and then with a buffer of that
// size. The bytes are appended, so `data` should be empty on entry. It stays untouched on failure.
bool readSecureStore(DrmCustomPrivateDataType_e kind, QByteArray &data)
{
    uint32_t size = 0;
    void *buffer = nullptr;
    DrmRC result = DRM_CustomPrivate_GetData(kind, nullptr, &size);
    // The chip's security engine writes only to memory that it can reach.
    if (result == Drm_Success && NEXUS_Memory_Allocate(size, nullptr, &buffer) != NEXUS_SUCCESS)
        result = Drm_Err;
    if (result == Drm_Success)
        result = DRM_CustomPrivate_GetData(kind, static_cast<uint8_t *>(buffer), &size);
    if (result == Drm_Success)
        data.append(static_cast<const char *>(buffer), int(size));
    else
        logError() << "DRM_CustomPrivate_GetData" << int(result);
    NEXUS_Memory_Free(buffer);
    return result == Drm_Success;
}

// For the client id "0A:1B:2C:3D:4E:5F" and the model "X1", the common name has to be "Velmo
// Device X1/0a1b2c3d4e5f Certificate 1", where the last digit may be any.
bool isIssuedTo(const QSslCertificate &certificate, const QString &model, const QString &clientId)
{
    const QRegularExpression format(R"(\AVelmo Device ([^/]+)/([a-f0-9]+) Certificate \d\z)");
    // Without a common name, value(0) gives an empty string, which fails the match like any other
    // malformed name.
    const auto subject = format.match(certificate.subjectInfo(QSslCertificate::CommonName).value(0));
    if (!subject.hasMatch()) {
        logError() << "Subject common name has invalid format";
        return false;
    }

    logInfo() << "model is" << subject.captured(1);
    if (subject.captured(1) != model) {
        logError() << "Invalid model name: " << subject.captured(1);
        return false;
    }

    logInfo() << "hw is" << subject.captured(2);
    const QString hardwareId = clientId.toLower().remove(':');
    if (subject.captured(2) != hardwareId) {
        logError() << "Invalid hw id:" << subject.captured(2) << "vs mac:" << hardwareId;
        return false;
    }
    return true;
}

} // namespace

DeviceIdentity DeviceIdentity::load()
{
    DeviceIdentity identity;
    // The certificate is of no use without its key, so it is read only after the key. If just the
    // certificate fails, the key stays filled and sslConfiguration() stops at the certificate.
    if (readSecureStore(DrmCustomPrivateDataType_ePrivateKey, identity.privateKeyData))
        readSecureStore(DrmCustomPrivateDataType_eCertificate, identity.certificateData);
    return identity;
}

std::optional<QSslConfiguration>
DeviceIdentity::sslConfiguration(const QString &model, const QString &clientId, const QDateTime &time) const
{
    const QSslKey key(privateKeyData, QSsl::Rsa);
    if (key.isNull()) {
        logError() << "Cannot parse private key";
        return {};
    }
    logInfo() << "Successfully loaded unique key";

    const QSslCertificate certificate(certificateData);
    if (certificate.isNull()) {
        logError() << "Cannot parse certificate";
        return {};
    }
    // Both ends of the validity period still count as valid.
    if (time < certificate.effectiveDate() || time > certificate.expiryDate() ||
        certificate.isBlacklisted()) {
        logError() << "Certificate not valid";
        return {};
    }
    logInfo() << "Successfully loaded unique certificate. IssuerCommonName="
              << certificate.issuerInfo(QSslCertificate::CommonName).value(0);
    if (!isIssuedTo(certificate, model, clientId))
        return {};

    // This is a copy, so the identity does not get into the default configuration of other
    // connections.
    QSslConfiguration configuration = QSslConfiguration::defaultConfiguration();
    configuration.setPrivateKey(key);
    configuration.setLocalCertificate(certificate);
    configuration.setProtocol(QSsl::SecureProtocols);
    return configuration;
}

} // namespace velmo

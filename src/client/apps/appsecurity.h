#pragma once

#include <QString>

namespace velmo {

/// The chain of trust of one downloaded package: the platform's key has signed the text of the app's key,
/// and that key the package. Both with RSA, PKCS #1 v1.5 and SHA-256, in base64. A value; any thread.
class AppSecurity {
public:
    AppSecurity(QString appFilePath, QByteArray appSignature, QString publicKey, QString publicKeySig);

    /// Both links.
    bool verifySignature() const;
    bool verifyPublicKeySig() const;
    bool verifyAppSignature() const;

private:
    QString m_appFilePath;
    QByteArray m_appSignature;
    QString m_publicKey;
    QString m_publicKeySig;
    QString m_platformKeyPath;
};

} // namespace velmo

#include "crypto.h"

#include <QMessageAuthenticationCode>

namespace velmo {

QString Crypto::hmacSha1(const QByteArray &key, const QByteArray &message)
{
    return QMessageAuthenticationCode::hash(message, key, QCryptographicHash::Sha1).toBase64();
}

} // namespace velmo

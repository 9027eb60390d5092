#pragma once

#include <QString>

namespace velmo {

class Crypto {
public:
    /// The HMAC of RFC 2104 over SHA-1, as Base64.
    static QString hmacSha1(const QByteArray &key, const QByteArray &message);
};

} // namespace velmo

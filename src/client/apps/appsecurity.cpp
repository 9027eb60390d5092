/*
 * Checks a downloaded package through two RSA signatures, using OpenSSL. verifySignature() first
 * has the key file in the application's directory vouch for the text of the app's key, then has
 * that key vouch for the package file, and stops at the first link that fails. Both links go
 * through readKey() and verify(), which checks a signature against a SHA-256 digest that the
 * caller has made. OpenSSL queues its errors per thread, so failures here empty that queue before
 * returning.
 */
#include "appsecurity.h"

#include "application.h"

#include <basekit/logger.h>

#include <QCryptographicHash>
#include <QFile>

#include <openssl/err.h>
#include <openssl/pem.h>

#include <memory>

namespace velmo {

namespace {

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;

/// Null unless the text holds a public RSA key.
Key readKey(const QByteArray &pem)
{
    // The BIO reads straight from the array's memory without copying it, so the array has to
    // outlive the reader.
    const std::unique_ptr<BIO, decltype(&BIO_free)> reader(BIO_new_mem_buf(pem.data(), pem.size()), BIO_free);
    // Without this, a text that claims to be encrypted would have OpenSSL ask at the terminal.
    const auto noPassPhrase = [](char *, int, int, void *) { return -1; };
    Key key(reader ? PEM_read_bio_PUBKEY(reader.get(), nullptr, noPassPhrase, nullptr) : nullptr,
            EVP_PKEY_free);
    // The PEM reader accepts other kinds of key too, such as elliptic curve ones, to which the
    // padding set in verify() does not apply.
    if (key && !EVP_PKEY_is_a(key.get(), "RSA"))
        key.reset();
    ERR_clear_error();
    return key;
}

bool verify(const Key &key, const QByteArray &digest, const QByteArray &signatureInBase64)
{
    const auto bytesOf = [](const QByteArray &array) {
        return reinterpret_cast<const uchar *>(array.data());
    };
    const QByteArray signature = QByteArray::fromBase64(signatureInBase64);
    const std::unique_ptr<EVP_PKEY_CTX, decltype(&EVP_PKEY_CTX_free)> context(
        EVP_PKEY_CTX_new(key.get(), nullptr), EVP_PKEY_CTX_free);
    // The context must be initialised before padding and digest are set. EVP_PKEY_verify() gives 1
    // for a match, 0 for a mismatch and a negative number for some errors, so a plain test for
    // non-zero would take an error for a match.
    return context && EVP_PKEY_verify_init(context.get()) == 1 &&
           EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_PADDING) == 1 &&
           EVP_PKEY_CTX_set_signature_md(context.get(), EVP_sha256()) == 1 &&
           EVP_PKEY_verify(context.get(), bytesOf(signature), signature.size(), bytesOf(digest),
                           digest.size()) == 1;
}

/// Empties the thread's queue of errors, which TLS connections share.
QByteArray takeFirstError()
{
    char text[256];
    ERR_error_string_n(ERR_get_error(), text, sizeof text);
    ERR_clear_error();
    return text;
}

} // namespace

AppSecurity::AppSecurity(QString appFilePath, QByteArray appSignature, QString publicKey,
                         QString publicKeySig)
    : m_appFilePath(std::move(appFilePath)),
      m_appSignature(std::move(appSignature)),
      m_publicKey(std::move(publicKey)),
      m_publicKeySig(std::move(publicKeySig)),
      m_platformKeyPath(Application::instance()->appDirectory() + "/etc/apps-public-key.pem")
{
}

bool AppSecurity::verifySignature() const
{
    if (!QFile::exists(m_appFilePath))
        logError() << "Non-existant app file";
    else if (!verifyPublicKeySig())
        logError() << "failed to verify the public key signature for app [" << m_appFilePath << "]";
    else if (!verifyAppSignature())
        logError() << "failed to verify signature for app [" << m_appFilePath << "]";
    else
        return true;
    return false;
}

bool AppSecurity::verifyPublicKeySig() const
{
    QFile file(m_platformKeyPath);
    if (!file.open(QIODevice::ReadOnly)) {
        logError() << "failed to open public key file [" << file.fileName() << "]";
        return false;
    }
    const Key key = readKey(file.readAll());
    if (!key) {
        logError() << "failed to load RSA key from file [" << file.fileName() << "]";
        return false;
    }
    // The signature covers the exact UTF-8 text of the key, so even a changed line break makes it
    // fail.
    const QByteArray digest = QCryptographicHash::hash(m_publicKey.toUtf8(), QCryptographicHash::Sha256);
    if (verify(key, digest, m_publicKeySig.toUtf8()))
        return true;
    const QByteArray reason = takeFirstError();
    logError() << "Verify error:" << reason.constData();
    return false;
}

bool AppSecurity::verifyAppSignature() const
{
    QFile file(m_appFilePath);
    QCryptographicHash digest(QCryptographicHash::Sha256);
    // The file is hashed piece by piece, so a large package need not fit in memory.
    if (!file.open(QIODevice::ReadOnly) || !digest.addData(&file)) {
        logError() << "failed to open file [" << m_appFilePath << "]";
        return false;
    }
    const Key key = readKey(m_publicKey.toUtf8());
    if (!key) {
        logError() << "failed to create RSA public key from BIO";
        return false;
    }
    const bool holds = verify(key, digest.result(), m_appSignature);
    ERR_clear_error();
    return holds;
}

} // namespace velmo

#include "networkaccessmanager.h"

#include "application.h"
#include "device/deployment.h"
#include "device/deviceidentity.h"
#include "device/deviceinfo.h"
#include "persistentcookiejar.h"
#include "replies.h"
#include "settings/localsettings.h"

#include <basekit/logger.h>

#include <QAuthenticator>
#include <QFile>
#include <QNetworkDiskCache>
#include <QNetworkReply>

#include <utility>

namespace velmo {

namespace {

constexpr qint64 loggedBodyBytes = 1000;

bool isSecureServiceUrl(const QUrl &url)
{
    return url.scheme() == "https" && Deployment::current().isServiceUrl(url);
}

void offerAccount(QNetworkReply *reply, QAuthenticator *authenticator)
{
    if (!isSecureServiceUrl(reply->url()))
        return;

    const LocalSettings *settings = Application::instance()->localSettings();
    const QString user = settings->userName();
    const QString password = settings->userPassword();
    if (authenticator->user() == user && authenticator->password() == password) {
        logError() << "Failing again with the same credentials for url:" << reply->url();
        reply->abort();
        return;
    }
    authenticator->setUser(user);
    authenticator->setPassword(password);
}

void logReplyError(QNetworkReply *reply, QNetworkReply::NetworkError error)
{
    if (error == QNetworkReply::OperationCanceledError) {
        logWarning() << "Abort for url" << reply->url() << ": code=" << httpStatus(reply)
                     << " Operation Canceled";
        return;
    }
    const QByteArray body = reply->isOpen() ? reply->peek(loggedBodyBytes) : QByteArray();
    logError() << "Error for url" << reply->url() << ": code=" << httpStatus(reply)
               << " error string:" << maskedErrorString(reply) << " response: " << body.constData();
}

void logSslErrors(QNetworkReply *reply, const QList<QSslError> &errors)
{
    QString text;
    for (const QSslError &error : errors)
        text += QString::number(error.error()) + ": " + error.errorString() + '\n';
    if (!text.isEmpty())
        logError() << "SSL Errors for" << reply->url() << ":" << text;
}

} // namespace

NetworkAccessManager::NetworkAccessManager(PersistentCookieJar *jar, QNetworkDiskCache *cache,
                                           QObject *parent)
    : QNetworkAccessManager(parent)
{
    setCookieJar(jar);
    setCache(cache);
    setUserAgent();

    const LocalSettings *settings = Application::instance()->localSettings();
    connect(settings, &LocalSettings::countryChanged, this, &NetworkAccessManager::setUserAgent);
    connect(settings, &LocalSettings::languageChanged, this, &NetworkAccessManager::setUserAgent);
    connect(this, &QNetworkAccessManager::authenticationRequired, offerAccount);
    connect(this, &QNetworkAccessManager::sslErrors, logSslErrors);
}

/// Decided once, when it is first needed: setting TLS up would hold up the first picture.
const std::optional<QSslConfiguration> &NetworkAccessManager::sslConfiguration()
{
    if (!std::exchange(m_identityChecked, true)) {
        m_sslConfiguration = DeviceIdentity::load().sslConfiguration(
            Deployment::current().deviceModel, Application::instance()->deviceInfo()->clientId(),
            m_creationTime);
    }
    return m_sslConfiguration;
}

void NetworkAccessManager::setUserAgent()
{
    const LocalSettings *settings = Application::instance()->localSettings();
    const DeviceInfo *device = Application::instance()->deviceInfo();
    m_userAgent = QString("Mozilla/5.0 (Linux; U; %1 %2 %3; %4) AppleWebKit/534.34 (KHTML; like Gecko); "
                          "Qt/4.8.0; Velmo/%5")
                      .arg(device->sku(), device->region(), device->revision(),
                           QLocale(settings->language(), settings->country()).bcp47Name(),
                           QCoreApplication::applicationVersion());
    if (QFile::exists("/opt/velmo/.dev"))
        m_userAgent += "; DEVELOP";
    logInfo() << "client UserAgent: " << m_userAgent << " clientId: " << device->clientId();
}

QNetworkReply *NetworkAccessManager::createRequest(Operation operation, const QNetworkRequest &request,
                                                   QIODevice *outgoingData)
{
    logInfo() << "Creating request for url: " << request.url();

    QNetworkRequest ours = request;
    ours.setRawHeader("User-Agent", m_userAgent.toUtf8());
    if (isSecureServiceUrl(request.url()) && sslConfiguration())
        ours.setSslConfiguration(*sslConfiguration());

    QNetworkReply *reply = QNetworkAccessManager::createRequest(operation, ours, outgoingData);
    connect(reply, &QNetworkReply::errorOccurred, this,
            [reply](QNetworkReply::NetworkError error) { logReplyError(reply, error); });
    return reply;
}

} // namespace velmo

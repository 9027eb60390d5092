#include "networkaccessmanager.h"

#include "device/deployment.h"
#include "device/deviceidentity.h"
#include "device/deviceinfo.h"
#include "persistentcookiejar.h"
#include "replies.h"
#include "settings/localsettings.h"

#include <basekit/logger.h>
#include <basekit/wallclock.h>

#include <QAuthenticator>
#include <QCoreApplication>
#include <QFile>
#include <QNetworkDiskCache>
#include <QNetworkReply>

namespace velmo {

namespace {

constexpr qint64 loggedBodyBytes = 1000;

bool isSecureServiceUrl(const QUrl &url)
{
    return url.scheme() == "https" && Deployment::current().isServiceUrl(url);
}

void offerAccount(const LocalSettings &settings, QNetworkReply *reply, QAuthenticator *authenticator)
{
    if (!isSecureServiceUrl(reply->url()))
        return;

    const QString user = settings.userName();
    const QString password = settings.userPassword();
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

NetworkAccessManager::NetworkAccessManager(const LocalSettings &settings, const DeviceInfo &device,
                                           PersistentCookieJar *jar, QNetworkDiskCache *cache,
                                           QObject *parent)
    : QNetworkAccessManager(parent), m_settings(settings), m_device(device)
{
    setCookieJar(jar);
    setCache(cache);
    setUserAgent();

    connect(&settings, &LocalSettings::countryChanged, this, &NetworkAccessManager::setUserAgent);
    connect(&settings, &LocalSettings::languageChanged, this, &NetworkAccessManager::setUserAgent);
    connect(this, &QNetworkAccessManager::authenticationRequired,
            [this](QNetworkReply *reply, QAuthenticator *authenticator) {
                offerAccount(m_settings, reply, authenticator);
            });
    connect(this, &QNetworkAccessManager::sslErrors, logSslErrors);
}

/// Decided when it is first needed, since setting TLS up would hold up the first picture. A refusal isn't
/// kept: the box has no battery, and its certificate becomes valid only when the clock is set.
const std::optional<QSslConfiguration> &NetworkAccessManager::sslConfiguration()
{
    if (!m_sslConfiguration) {
        m_sslConfiguration = DeviceIdentity::load().sslConfiguration(Deployment::current().deviceModel,
                                                                     m_device.clientId(), WallClock::now());
    }
    return m_sslConfiguration;
}

void NetworkAccessManager::setUserAgent()
{
    m_userAgent = QString("Mozilla/5.0 (Linux; U; %1 %2 %3; %4) AppleWebKit/534.34 (KHTML; like Gecko); "
                          "Qt/4.8.0; Velmo/%5")
                      .arg(m_device.sku(), m_device.region(), m_device.revision(),
                           QLocale(m_settings.language(), m_settings.country()).bcp47Name(),
                           QCoreApplication::applicationVersion());
    if (QFile::exists("/opt/velmo/.dev"))
        m_userAgent += "; DEVELOP";
    logInfo() << "client UserAgent: " << m_userAgent << " clientId: " << m_device.clientId();
}

QNetworkReply *NetworkAccessManager::createRequest(Operation operation, const QNetworkRequest &request,
                                                   QIODevice *outgoingData)
{
    logInfo() << "Creating request for url: " << request.url();

    QNetworkRequest ours = request;
    ours.setRawHeader("User-Agent", m_userAgent.toUtf8());
    if (isSecureServiceUrl(request.url()) && sslConfiguration()) {
        ours.setSslConfiguration(*sslConfiguration());
        // Qt pools connections by this name too, which keeps out those from before the clock was set.
        ours.setPeerVerifyName(request.url().host(QUrl::FullyEncoded));
    }

    QNetworkReply *reply = QNetworkAccessManager::createRequest(operation, ours, outgoingData);
    connect(reply, &QNetworkReply::errorOccurred, this,
            [reply](QNetworkReply::NetworkError error) { logReplyError(reply, error); });
    return reply;
}

} // namespace velmo

#include "moc_networkaccessmanager.cpp"

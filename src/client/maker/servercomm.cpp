/*
 * Sends GET and POST requests through one network access manager and bounds every reply in time
 * and size. get() and post() build a request and pass a sending lambda to sendOnThreadOf(), which
 * runs it on the owner's thread, where endIfTooLong() arms the limits. The byte limit and the
 * redirect count travel as attributes of the request, so the static handleGetRedirect() can read
 * them back from a finished reply and pass them on.
 */
#include "servercomm.h"

#include "http/networkaccessmanagerfactory.h"
#include "http/replies.h"

#include <basekit/logger.h>
#include <kvtree/json.h>

#include <QNetworkReply>
#include <QThread>
#include <QTimer>

namespace velmo {

using namespace std::chrono_literals;

namespace {

/// How many redirects have led to a request.
constexpr auto RedirectCountAttribute = QNetworkRequest::User;
// One above the redirect count's attribute, so that the two numbers cannot overwrite each other.
constexpr auto MostBytesAttribute = QNetworkRequest::Attribute(QNetworkRequest::User + 1);

/// Nobody reads an answer before it is whole, and nobody asks again before it has ended.
QNetworkReply *endIfTooLong(QNetworkReply *reply)
{
    // The reply is the timer's context: if it is deleted within the minute, the call to abort() is
    // dropped.
    QTimer::singleShot(1min, reply, &QNetworkReply::abort);
    // post() sets no limit, so its reply gets the default, 64 << 10 = 65536 bytes.
    const qint64 mostBytes =
        reply->request().attribute(MostBytesAttribute, ServerComm::longestAnswer).toLongLong();
    QObject::connect(reply, &QNetworkReply::readyRead, reply, [=] {
        // Counts what is unread, which equals the whole answer so far because nobody reads
        // earlier: 65536 bytes pass, 65537 abort.
        if (reply->bytesAvailable() <= mostBytes)
            return;
        logError() << "The answer is longer than" << mostBytes << "bytes:" << reply->url();
        reply->abort();
    });
    return reply;
}

/// A network access manager may be used on its own thread only, which is its owner's too.
template <typename Send>
QNetworkReply *sendOnThreadOf(QObject *owner, Send send)
{
    // A blocking queued call to the own thread would wait for itself forever.
    if (owner->thread() == QThread::currentThread())
        return endIfTooLong(send());
    QNetworkReply *reply = nullptr;
    // Blocks until the owner's event loop has run the lambda, so capturing by reference is sound
    // and the limits are armed on the reply's own thread. That loop must be running.
    QMetaObject::invokeMethod(
        owner, [&] { return endIfTooLong(send()); }, Qt::BlockingQueuedConnection, &reply);
    return reply;
}

} // namespace

ServerComm::ServerComm(NetworkAccessManagerFactory *factory, QObject *parent)
    : QObject(parent), m_factory(factory)
{
}

QNetworkAccessManager *ServerComm::manager()
{
    // Reached only from inside the sending lambdas, so the manager is created on this object's
    // thread, as its parent requires.
    if (!m_manager)
        m_manager = m_factory->createImpatient(this);
    return m_manager;
}

QNetworkReply *ServerComm::get(const QString &url, bool saveToCache, qint64 mostBytes)
{
    QNetworkRequest request(url);
    request.setAttribute(QNetworkRequest::CacheSaveControlAttribute, saveToCache);
    request.setAttribute(MostBytesAttribute, mostBytes);
    return sendOnThreadOf(this, [&] { return manager()->get(request); });
}

QNetworkReply *ServerComm::post(const QString &url, const json::Value &json)
{
    const QByteArray body = json::FastWriter().write(json).toUtf8();
    QNetworkRequest request(url);
    request.setHeader(QNetworkRequest::ContentTypeHeader, "application/json");
    request.setAttribute(QNetworkRequest::CacheSaveControlAttribute, false);
    request.setAttribute(QNetworkRequest::CacheLoadControlAttribute, QNetworkRequest::AlwaysNetwork);
    return sendOnThreadOf(this, [&] { return manager()->post(request, body); });
}

QNetworkReply *ServerComm::handleGetRedirect(QNetworkReply *reply)
{
    const QUrl target = redirectTarget(reply);
    if (target.isEmpty())
        return nullptr;

    // A first request has no such attribute, which reads as 0, so its redirect gets count 1.
    const int count = reply->request().attribute(RedirectCountAttribute).toInt() + 1;
    if (!isWebUrl(target) || count > maxRedirects) {
        logError() << "Not following redirect" << count << "from url" << reply->url() << "to url" << target;
        return nullptr;
    }
    logInfo() << "Redirect from url" << reply->url() << "to url" << target;
    QNetworkRequest request(target);
    request.setAttribute(RedirectCountAttribute, count);
    // Without this copy, a request with a larger limit would fall back to the default after a
    // redirect.
    request.setAttribute(MostBytesAttribute, reply->request().attribute(MostBytesAttribute));
    // The reply's own manager sends the next request, so no ServerComm is needed here.
    return sendOnThreadOf(reply->manager(), [&] { return reply->manager()->get(request); });
}

} // namespace velmo

#include "moc_servercomm.cpp"

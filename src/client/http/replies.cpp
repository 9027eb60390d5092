/*
 * Small stateless functions that judge, log and end HTTP replies, and one that parses what the
 * application server answers.
 */
#include "replies.h"

#include <basekit/logger.h>
#include <kvtree/json.h>

#include <QNetworkReply>

namespace velmo {

bool isWebUrl(const QUrl &url)
{
    return url.scheme() == "http" || url.scheme() == "https";
}

QUrl redirectTarget(const QNetworkReply *reply)
{
    const QUrl target = reply->attribute(QNetworkRequest::RedirectionTargetAttribute).toUrl();
    return target.isEmpty() ? target : reply->url().resolved(target);
}

int httpStatus(const QNetworkReply *reply)
{
    return reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
}

QString maskedErrorString(const QNetworkReply *reply)
{
    return reply->errorString().replace(reply->url().toString(), maskedUrl(reply->url()));
}

void abandonReply(QPointer<QNetworkReply> &reply, const QObject *owner)
{
    if (!reply)
        return;
    // This comes first because abort() emits finished() before it returns, and the owner would be
    // called from within this function.
    reply->disconnect(owner);
    if (reply->isRunning())
        reply->abort();
    reply->deleteLater();
    reply = nullptr;
}

bool parseServerAnswer(const QByteArray &answer, json::Value &root)
{
    json::Reader reader;
    if (!reader.parse(answer, root)) {
        logError() << "Error parsing Json RPC request. Error is " << reader.getFormattedErrorMessages()
                   << " Request is: " << QString(answer.left(1000));
        return false;
    }
    const json::Value error = root.get("error");
    if (!error.isNull()) {
        logError() << "Server error:" << error.get("code").asInt() << "-" << error.get("message").asQString();
        return false;
    }
    return true;
}

} // namespace velmo

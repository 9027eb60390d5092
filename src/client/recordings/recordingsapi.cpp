#include "recordingsapi.h"

#include "application.h"
#include "maker/servercomm.h"
#include "settings/localsettings.h"

#include <basekit/logger.h>

#include <QNetworkReply>

namespace velmo {

QString RecordingsApi::addressOf(const QString &name)
{
    return "http://" + Application::instance()->localSettings()->serverHost() +
           "/api/v2/user/current/recordings/" + QUrl::toPercentEncoding(name);
}

void RecordingsApi::post(const QString &address, const json::Value &body)
{
    QNetworkReply *reply = Application::instance()->serverCommAgent()->post(address, body);
    QObject::connect(reply, &QNetworkReply::finished, reply, [reply] {
        if (reply->error() != QNetworkReply::NoError) {
            logError() << "Error posting to server for url:" << reply->request().url()
                       << "error:" << int(reply->error()) << "http status"
                       << reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
        }
        reply->deleteLater();
    });
}

} // namespace velmo

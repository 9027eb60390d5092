#include "appsservercomm.h"

#include "application.h"
#include "device/deployment.h"
#include "device/deviceinfo.h"
#include "http/replies.h"
#include "maker/servercomm.h"

#include <basekit/logger.h>

#include <QTimer>

namespace velmo {

void AppsServerComm::load()
{
    const Application *application = Application::instance();
    QUrl url = Deployment::current().serverUrl("/api/hx7100apps");
    url.setQuery("client_id=" + application->deviceInfo()->clientId());
    logInfo() << "Starting to load apps list from URL: " << url;
    await(application->serverCommAgent()->get(url.toString(), true));
}

void AppsServerComm::await(QNetworkReply *reply)
{
    connect(reply, &QNetworkReply::finished, this, [this, reply] { onAppsListReply(reply); });
    // The staged loading waits for the answer, and tries again only after a failure.
    QTimer::singleShot(std::chrono::minutes(1), reply, &QNetworkReply::abort);
}

void AppsServerComm::onAppsListReply(QNetworkReply *reply)
{
    reply->deleteLater();
    if (QNetworkReply *next = ServerComm::handleGetRedirect(reply))
        return await(next);

    if (reply->error())
        logError() << "Error pulling AppsServerComm data, reply error: " << int(reply->error())
                   << "http status" << httpStatus(reply);
    emit finishLoad(reply->error());
}

} // namespace velmo

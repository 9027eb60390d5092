#include "timezoneservice.h"

#include "application.h"
#include "device/deployment.h"
#include "http/replies.h"
#include "servercomm.h"
#include "settings/devicesettings.h"

#include <basekit/logger.h>
#include <basekit/timeutils.h>
#include <kvtree/json.h>

#include <QNetworkReply>

namespace velmo {

namespace {

/// Empty when the answer names none.
QString zoneIn(const QByteArray &body)
{
    if (body.isEmpty()) {
        logInfo() << "failed to get Date header";
        return {};
    }
    // A zone counts even beside an error, which is only logged.
    json::Value answer;
    parseServerAnswer(body, answer);
    const json::Value zone = answer.get("time_zone");
    return zone.isString() ? zone.asQString() : QString();
}

} // namespace

TimezoneService::TimezoneService()
{
    connect(Application::instance()->deviceSettings(), &DeviceSettings::timezoneChanged, this,
            &TimezoneService::setTimezone);
}

void TimezoneService::setTimezone()
{
    const QString zone =
        Application::instance()->deviceSettings()->get("time.timezone", "America/New_York").toString();
    if (!TimeUtils::SetTimezone(zone)) {
        logError() << "unable to set timezone to" << zone;
        return;
    }
    logInfo() << "timezone set to" << zone;
    emit timezoneChanged();
}

void TimezoneService::getTimezone()
{
    const QUrl url = Deployment::current().serverUrl("/api/gettz");
    await(Application::instance()->serverCommAgent()->get(url.toString(), false));
}

void TimezoneService::await(QNetworkReply *reply)
{
    connect(reply, &QNetworkReply::finished, this, [this, reply] { onSetdateFinished(reply); });
}

void TimezoneService::onSetdateFinished(QNetworkReply *reply)
{
    reply->deleteLater();
    if (QNetworkReply *next = ServerComm::handleGetRedirect(reply))
        return await(next);

    const QString zone = zoneIn(reply->readAll());
    if (zone.isEmpty())
        return;
    logInfo() << "set timezone to" << zone;
    DeviceSettings *settings = Application::instance()->deviceSettings();
    settings->setTimezone(zone);
    settings->save();
}

} // namespace velmo

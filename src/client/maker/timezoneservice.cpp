/*
 * Applies the time zone of the device settings to the system, and can fetch a zone from the
 * server. The two paths meet in DeviceSettings: the answer to getTimezone() is stored there, and
 * the settings' timezoneChanged signal runs setTimezone(). await() and onSetdateFinished() take
 * turns until a reply has no redirect left to follow.
 */
#include "timezoneservice.h"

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
    // onSetdateFinished() does not look at the reply's error, so a request that failed without a
    // body ends here.
    if (body.isEmpty()) {
        logInfo() << "failed to get Date header";
        return {};
    }
    // A zone counts even beside an error, which is only logged.
    json::Value answer;
    parseServerAnswer(body, answer);
    const json::Value zone = answer.get("time_zone");
    // A missing zone, or one that is not a string, gives the same empty result.
    return zone.isString() ? zone.asQString() : QString();
}

} // namespace

TimezoneService::TimezoneService(DeviceSettings &settings, ServerComm &server)
    : m_settings(settings), m_server(server)
{
    connect(&settings, &DeviceSettings::timezoneChanged, this, &TimezoneService::setTimezone);
}

void TimezoneService::setTimezone()
{
    const QString zone = m_settings.get("time.timezone", "America/New_York").toString();
    if (!TimeUtils::SetTimezone(zone)) {
        logError() << "unable to set timezone to" << zone;
        // Returns without the signal, so listeners hear only of a zone that the system has taken.
        return;
    }
    logInfo() << "timezone set to" << zone;
    emit timezoneChanged();
}

void TimezoneService::getTimezone()
{
    const QUrl url = Deployment::current().serverUrl("/api/gettz");
    await(m_server.get(url.toString(), false));
}

void TimezoneService::await(QNetworkReply *reply)
{
    connect(reply, &QNetworkReply::finished, this, [this, reply] { onSetdateFinished(reply); });
}

void TimezoneService::onSetdateFinished(QNetworkReply *reply)
{
    // Deletion waits for the event loop, so the reply can still be read below.
    reply->deleteLater();
    if (QNetworkReply *next = ServerComm::handleGetRedirect(reply))
        return await(next);

    const QString zone = zoneIn(reply->readAll());
    // Leaves the stored zone as it was.
    if (zone.isEmpty())
        return;
    logInfo() << "set timezone to" << zone;
    m_settings.setTimezone(zone);
    m_settings.save();
}

} // namespace velmo

#include "moc_timezoneservice.cpp"

#include "userprofile.h"

#include <basekit/logger.h>

namespace velmo {
namespace {

struct Watched {
    const char *property;
    void (UserProfile::*changed)();
    const char *label;
    LOG_LEVEL_TYPE firstLevel = LOG_LEVEL_INFO;
};

constexpr Watched watchedValues[] = {
    {"fullName", &UserProfile::fullNameChanged, "full name"},
    {"firstName", &UserProfile::firstNameChanged, "first name"},
    {"middleName", &UserProfile::middleNameChanged, "middle name"},
    {"lastName", &UserProfile::lastNameChanged, "last name"},
    {"gender", &UserProfile::genderChanged, "gender"},
    {"birthday", &UserProfile::birthdayChanged, "birthday"},
    {"picture", &UserProfile::pictureChanged, "picture"},
    {"favoriteApps", &UserProfile::favoriteAppsChanged, "favorite apps"},
    {"favoriteShows", &UserProfile::favoriteShowsChanged, "favorite shows", LOG_LEVEL_DEBUG},
    {"services", &UserProfile::servicesChanged, "services"},
};

} // namespace

UserProfile::UserProfile(const QString &serverHost, QObject *parent)
    : ServerStoredSettings({}, parent), m_endpointUrl("http://" + serverHost + "/api/v1/user/current")
{
}

QStringList UserProfile::secretKeys() const
{
    return {"personal", "favorite_apps", "favorite_shows", "services"};
}

void UserProfile::onLoadComplete(QNetworkReply::NetworkError)
{
    bool changed = false;
    for (const Watched &watched : watchedValues) {
        const QVariant value = property(watched.property);
        if (!m_lastSeen.contains(watched.property))
            logAt(watched.firstLevel, __FILE__, __LINE__) << watched.label << "initialized to ***";
        else if (m_lastSeen.value(watched.property) != value)
            logDebug() << watched.label << "changed from *** to ***";
        else
            continue;
        m_lastSeen.insert(watched.property, value);
        emit(this->*watched.changed)();
        changed = true;
    }
    if (changed)
        emit settingsChanged();
}

QVariant UserProfile::getSocialService(const QString &serviceId) const
{
    return findRecord("services", "service_id", serviceId).toQVariant();
}

bool UserProfile::isServiceConnected(const QString &serviceId) const
{
    if (services().userType() != QMetaType::QVariantList) {
        logError() << Q_FUNC_INFO << "services is not an array";
        return false;
    }
    const json::Value service = findRecord("services", "service_id", serviceId);
    return !service.isNull() && !service.get("needs_reconnect").asBool();
}

bool UserProfile::setServiceActive(const QString &serviceId, bool active)
{
    const char *const function = Q_FUNC_INFO;
    logInfo() << function << "set service id:" << serviceId << " active: " << active;
    return editRecord("services", "service_id", serviceId, [&](json::Value service) {
        logInfo() << function << "found service";
        json::Value details = service.get("details");
        details.set("active", active);
        service.set("details", details);
    });
}

QVariant UserProfile::getFavoriteShow(const QString &showId) const
{
    return findRecord("favorite_shows", "show_id", showId).toQVariant();
}

void UserProfile::setFavoriteShowRecord(const QString &showId, const QString &record)
{
    if (!favoriteShowsList().isEmpty())
        editRecord("favorite_shows", "show_id", showId,
                   [&](json::Value show) { show.set("record", record); });
}

} // namespace velmo

#include "moc_userprofile.cpp"

#pragma once

#include "serverstoredsettings.h"

#include <QHash>

namespace velmo {

/// The account holder's names, favourites and connected services. It has no file: every load starts it
/// empty. Changes are announced after the next load. Owned by Application, on the GUI thread.
class UserProfile : public ServerStoredSettings {
    Q_OBJECT
    Q_PROPERTY(QString fullName READ fullName CONSTANT)
    Q_PROPERTY(QString firstName READ firstName CONSTANT)
    Q_PROPERTY(QString middleName READ middleName CONSTANT)
    Q_PROPERTY(QString lastName READ lastName CONSTANT)
    Q_PROPERTY(int gender READ gender CONSTANT)
    Q_PROPERTY(QString birthday READ birthday CONSTANT)
    Q_PROPERTY(QString picture READ picture CONSTANT)
    Q_PROPERTY(QVariant favoriteApps READ favoriteApps)
    Q_PROPERTY(QVariantList favoriteAppsList READ favoriteAppsList)
    Q_PROPERTY(int favoriteAppsNum READ favoriteAppsNum)
    Q_PROPERTY(QVariant favoriteShows READ favoriteShows)
    Q_PROPERTY(QVariantList favoriteShowsList READ favoriteShowsList)
    Q_PROPERTY(int favoriteShowsNum READ favoriteShowsNum)
    Q_PROPERTY(QVariant services READ services WRITE setServices)
    Q_PROPERTY(QVariantList servicesList READ servicesList)
    Q_PROPERTY(int servicesNum READ servicesNum)

public:
    explicit UserProfile(const QString &serverHost, QObject *parent = nullptr);

    QString endpoint() const override { return m_endpointUrl; }
    QString type() const override { return QStringLiteral("user profile"); }

    QString fullName() const { return get("personal.full_name").toString(); }
    QString firstName() const { return get("personal.first_name").toString(); }
    QString middleName() const { return get("personal.middle_name").toString(); }
    QString lastName() const { return get("personal.last_name").toString(); }
    int gender() const { return get("personal.gender").toInt(); }
    QString birthday() const { return get("personal.birthday").toString(); }
    QString picture() const { return get("personal.picture").toString(); }

    QVariant favoriteApps() const { return get("favorite_apps"); }
    QVariantList favoriteAppsList() const { return favoriteApps().toList(); }
    int favoriteAppsNum() const { return favoriteAppsList().size(); }

    QVariant favoriteShows() const { return get("favorite_shows"); }
    QVariantList favoriteShowsList() const { return favoriteShows().toList(); }
    int favoriteShowsNum() const { return favoriteShowsList().size(); }

    QVariant services() const { return get("services"); }
    void setServices(const QVariant &services) { set("services", services); }
    QVariantList servicesList() const { return services().toList(); }
    int servicesNum() const { return servicesList().size(); }

    /// Invalid when there is no such service.
    Q_INVOKABLE QVariant getSocialService(const QString &serviceId) const;
    /// False when there is no such service.
    Q_INVOKABLE bool setServiceActive(const QString &serviceId, bool active);
    Q_INVOKABLE bool isServiceConnected(const QString &serviceId) const;
    /// Invalid when there is no such show.
    Q_INVOKABLE QVariant getFavoriteShow(const QString &showId) const;
    Q_INVOKABLE void setFavoriteShowRecord(const QString &showId, const QString &record);

signals:
    void fullNameChanged();
    void firstNameChanged();
    void middleNameChanged();
    void lastNameChanged();
    void genderChanged();
    void birthdayChanged();
    void pictureChanged();
    void favoriteAppsChanged();
    /// Never emitted.
    void favoriteAppsNumChanged();
    void favoriteShowsChanged();
    void servicesChanged();

private:
    QStringList secretKeys() const override;
    void onLoadComplete(QNetworkReply::NetworkError) override;

    const QString m_endpointUrl;
    /// By property name: what the last load found.
    QHash<QByteArray, QVariant> m_lastSeen;
};

} // namespace velmo

#pragma once

#include <QMap>
#include <QObject>
#include <QTimer>

#include <avahi-client/publish.h>

/// Announces DNS-SD services through the Avahi daemon for as long as it lives, whenever the daemon runs:
/// it waits for one that is away and follows one that restarts. Lives on the thread that made it.
/// DEBUG=1 in the environment makes it tell what it does.
class QAvahiServicePublisher : public QObject {
    Q_OBJECT

public:
    enum Notification {
        Failure,
        GroupRegistering,
        GroupEstablished,
        /// All services have got other names and are published again.
        GroupCollision,
        GroupUncommitted,
        Committed,
        ClientConnecting,
        ServerRunning,
        ServerRegistering,
        ServerCollision,
    };
    Q_ENUM(Notification)

    struct Service {
        QString name;
        QString type;
        int port;
        /// AVAHI_PROTO_UNSPEC stands for IPv4 and IPv6.
        int protocol;
        QMap<QString, QString> txtRecords;
    };

    explicit QAvahiServicePublisher(QObject *parent = nullptr);
    ~QAvahiServicePublisher() override;

    /// Adds a service to those that are announced; none can be withdrawn alone.
    void publish(const QString &name, const QString &type, int port, const QMap<QString, QString> &txt,
                 int protocol);
    void publish(const Service &service);

signals:
    void changeNotification(QAvahiServicePublisher::Notification notification);

private:
    void initialize();
    void uninitialize();
    void doPublish(AvahiClient *client);
    int addToGroup(const Service &service);
    void commit();
    void resetGroup();
    void renameServices();
    void clientCallback(AvahiClient *client, AvahiClientState state);
    void entryGroupCallback(AvahiEntryGroup *group, AvahiEntryGroupState state);
    void report(Notification notification, const QString &message);

    AvahiClient *m_avahiClient = nullptr;
    AvahiEntryGroup *m_entryGroup = nullptr;
    QList<Service> m_services;
    /// A failed client is replaced from the event loop, since it can't be freed inside its own callback.
    QTimer m_startAnew;
};

/*
 * Keeps a list of services and has the Avahi daemon announce all of them as one entry group.
 * publish adds to the list and sends it at once if the client is running; otherwise clientCallback
 * sends it when the daemon reports that state. doPublish empties the group, fills it from the list
 * and commits it, and entryGroupCallback hears the outcome. A name collision renames the services
 * and publishes again, while a failure reported to a callback starts a timer that replaces the
 * client. The list outlives the client, so the new one announces the same services.
 */
#include "qavahiservicepublisher.h"

#include "qtpoll.h"

#include <avahi-common/alternative.h>
#include <avahi-common/error.h>
#include <avahi-common/malloc.h>

#include <utility>

namespace {

void publisherLog(const QString &message)
{
    // Read once, at the first message. The value must be a number: "true" converts to 0 and leaves
    // the log off.
    static const bool enabled = qEnvironmentVariable("DEBUG").toInt() != 0;
    if (enabled)
        qDebug("%.1023s", qUtf8Printable(message));
}

QString errorText(int error)
{
    return avahi_strerror(error);
}

} // namespace

QAvahiServicePublisher::QAvahiServicePublisher(QObject *parent) : QObject(parent)
{
    // No interval is set, so the timer fires on the next pass of the event loop, after Avahi's
    // callback has returned. Several failures before that lead to one restart.
    m_startAnew.setSingleShot(true);
    connect(&m_startAnew, &QTimer::timeout, this, [this] {
        uninitialize();
        initialize();
    });
    initialize();
}

QAvahiServicePublisher::~QAvahiServicePublisher()
{
    uninitialize();
}

void QAvahiServicePublisher::publish(const QString &name, const QString &type, int port,
                                     const QMap<QString, QString> &txt, int protocol)
{
    qDebug(R"("%s" "%s" %d %d)", qUtf8Printable(name), qUtf8Printable(type), port, protocol);
    publish({name, type, port, protocol, txt});
}

void QAvahiServicePublisher::publish(const Service &service)
{
    // Stored before any check, so that a service given while the daemon is away goes out once the
    // client is running.
    m_services.append(service);
    if (!m_avahiClient)
        return;
    if (avahi_client_get_state(m_avahiClient) == AVAHI_CLIENT_S_RUNNING)
        doPublish(m_avahiClient);
    else
        publisherLog("Publishing later, server not running. Check if avahi-dameon is running");
}

void QAvahiServicePublisher::initialize()
{
    const auto client_callback = [](AvahiClient *client, AvahiClientState state, void *self) {
        static_cast<QAvahiServicePublisher *>(self)->clientCallback(client, state);
    };
    int error = 0;
    // With AVAHI_CLIENT_NO_FAIL a missing daemon is no error: the client is created and waits for
    // it in the connecting state.
    m_avahiClient =
        avahi_client_new(avahi_qt_poll_get(), AVAHI_CLIENT_NO_FAIL, client_callback, this, &error);
    if (!m_avahiClient) {
        // The callback may already have made a group or started the timer during the failed call.
        // The group went with its client, so the pointer is dropped without freeing it.
        m_entryGroup = nullptr;
        m_startAnew.stop();
        report(Failure, "Failed to create client : " + errorText(error));
    }
}

void QAvahiServicePublisher::uninitialize()
{
    // The group goes first, because freeing the client frees its groups too and would leave
    // m_entryGroup dangling.
    if (m_entryGroup)
        avahi_entry_group_free(std::exchange(m_entryGroup, nullptr));
    if (m_avahiClient)
        avahi_client_free(std::exchange(m_avahiClient, nullptr));
}

// Takes the client as an argument because m_avahiClient is still null when the first callback
// already reports a running server.
void QAvahiServicePublisher::doPublish(AvahiClient *client)
{
    if (m_services.isEmpty())
        return publisherLog("Nothing to publish");
    if (!client)
        return qDebug("null avahi client");

    publisherLog("Publishing service");
    if (!m_entryGroup) {
        publisherLog("Creating new group");
        const auto entry_group_callback = [](AvahiEntryGroup *group, AvahiEntryGroupState state, void *self) {
            static_cast<QAvahiServicePublisher *>(self)->entryGroupCallback(group, state);
        };
        m_entryGroup = avahi_entry_group_new(client, entry_group_callback, this);
        if (!m_entryGroup)
            return report(Failure, "Failed to create group");
    }
    // The group is reused, and the whole list is added each time, so the entries of the previous
    // round must go first.
    resetGroup();
    for (const Service &service : qAsConst(m_services)) {
        if (const int error = addToGroup(service); error < 0) {
            // One service that is refused takes back those added before it, so the group is
            // committed whole or not at all.
            resetGroup();
            return report(Failure, "Failed to add service to group: " + errorText(error));
        }
    }
    commit();
}

int QAvahiServicePublisher::addToGroup(const Service &service)
{
    AvahiStringList *txt = nullptr;
    for (auto record = service.txtRecords.cbegin(); record != service.txtRecords.cend(); ++record)
        txt = avahi_string_list_add_pair(txt, record.key().toUtf8(), record.value().toUtf8());
    // The null domain and host leave both to the daemon's defaults. The port must fit 16 bits,
    // since 65616 would become 80.
    const int result = avahi_entry_group_add_service_strlst(
        m_entryGroup, AVAHI_IF_UNSPEC, service.protocol, AVAHI_PUBLISH_USE_MULTICAST, service.name.toUtf8(),
        service.type.toUtf8(), nullptr, nullptr, uint16_t(service.port), txt);
    avahi_string_list_free(txt);
    return result;
}

void QAvahiServicePublisher::commit()
{
    if (const int error = avahi_entry_group_commit(m_entryGroup); error < 0) {
        resetGroup();
        return report(Failure, "Failed to commit service group : " + errorText(error));
    }
    // Tells only that the daemon took the request. Whether the names are free comes later, through
    // entryGroupCallback.
    emit changeNotification(Committed);
}

void QAvahiServicePublisher::resetGroup()
{
    // There is no group yet when the server is registering or in collision before the first
    // publication.
    if (m_entryGroup)
        avahi_entry_group_reset(m_entryGroup);
}

void QAvahiServicePublisher::renameServices()
{
    // The collision is reported for the group and not for a service, so all are renamed, for
    // example "Box" to "Box #2" and then "Box #3". A service for which no name can be made keeps
    // its old one.
    for (Service &service : m_services) {
        char *alternative = avahi_alternative_service_name(service.name.toUtf8());
        if (!alternative)
            continue;
        publisherLog(QStringLiteral("Service %1 renamed to %2").arg(service.name, alternative));
        service.name = alternative;
        avahi_free(alternative);
    }
}

// The first call comes from inside avahi_client_new, before m_avahiClient is set.
void QAvahiServicePublisher::clientCallback(AvahiClient *client, AvahiClientState state)
{
    switch (state) {
    case AVAHI_CLIENT_CONNECTING:
        return report(ClientConnecting, "Client is connecting");
    case AVAHI_CLIENT_S_REGISTERING:
        report(ServerRegistering, "Registering");
        // The host's own records aren't settled in this state, so the services are withdrawn until
        // the running state publishes them again.
        return resetGroup();
    case AVAHI_CLIENT_S_RUNNING:
        report(ServerRunning, "Server running");
        return doPublish(client);
    case AVAHI_CLIENT_S_COLLISION:
        report(ServerCollision, "Server name Collission");
        return resetGroup();
    case AVAHI_CLIENT_FAILURE:
        m_startAnew.start();
        return report(Failure, "Connection failure: " + errorText(avahi_client_errno(client)));
    }
}

void QAvahiServicePublisher::entryGroupCallback(AvahiEntryGroup *group, AvahiEntryGroupState state)
{
    switch (state) {
    case AVAHI_ENTRY_GROUP_UNCOMMITED:
        return report(GroupUncommitted, "Entry group uncommitted");
    case AVAHI_ENTRY_GROUP_REGISTERING:
        return report(GroupRegistering, "Registring the group");
    case AVAHI_ENTRY_GROUP_ESTABLISHED:
        return report(GroupEstablished, "All fine and dandy");
    case AVAHI_ENTRY_GROUP_COLLISION:
        renameServices();
        report(GroupCollision, "Oops, service name Collission");
        return doPublish(m_avahiClient);
    case AVAHI_ENTRY_GROUP_FAILURE:
        m_startAnew.start();
        return report(Failure, "Entry group failure : " +
                                   errorText(avahi_client_errno(avahi_entry_group_get_client(group))));
    }
    publisherLog(QStringLiteral("Unhandled state in entryGroupCallback: %1").arg(state));
}

void QAvahiServicePublisher::report(Notification notification, const QString &message)
{
    publisherLog(message);
    // A directly connected slot can run inside an Avahi callback, where the client must not be
    // freed, so it must not delete the publisher.
    emit changeNotification(notification);
}

#include "moc_qavahiservicepublisher.cpp"

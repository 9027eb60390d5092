/*
 * Announces the JSON-RPC port over Avahi. start() clears any earlier announcement, ties
 * republish() to the box's name and publishes. A rename then replaces the publisher by a new one,
 * as instanceName() is read only when publishing. m_publisher is null while nothing is announced.
 */
#include "jsonbonjourservice.h"

#include "application.h"
#include "device/deviceinfo.h"
#include "settings/devicesettings.h"

#include <basekit/logger.h>

namespace velmo {
namespace {

/// A longer name is no DNS label, and the box would not be announced at all.
constexpr int maxNameBytes = 63;

QString instanceName()
{
    const Application *application = Application::instance();
    const DeviceSettings *settings = application->deviceSettings();
    QString name = settings->loaded() ? settings->deviceName().left(maxNameBytes) : QString();
    // The limit is in UTF-8 bytes, so 40 times "é" (80 bytes) is cut to 31 (62 bytes). A surrogate
    // pair is never left in half.
    while (name.toUtf8().size() > maxNameBytes ||
           (!name.isEmpty() && name.at(name.size() - 1).isHighSurrogate()))
        name.chop(1);
    return name.isEmpty() ? application->deviceInfo()->serialNumber() : name;
}

} // namespace

JsonBonjourService::JsonBonjourService(int, int port, QObject *parent) : QObject(parent), m_port(port) {}

JsonBonjourService::~JsonBonjourService()
{
    stop();
}

void JsonBonjourService::start()
{
    stop();
    // start() may run again; a unique connection keeps a rename from republishing twice.
    connect(Application::instance()->deviceSettings(), &DeviceSettings::deviceNameChanged, this,
            &JsonBonjourService::republish, Qt::UniqueConnection);
    publish();
}

void JsonBonjourService::stop()
{
    unpublish();
    emit stopped();
}

void JsonBonjourService::publish()
{
    // Assigning destroys a publisher left from before.
    m_publisher = std::make_unique<QAvahiServicePublisher>();
    m_publisher->publish(instanceName(), "_velmotv-jsonrpc._tcp", m_port, {}, AVAHI_PROTO_UNSPEC);
    connect(m_publisher.get(), &QAvahiServicePublisher::changeNotification, this,
            &JsonBonjourService::publisherNotification);
}

void JsonBonjourService::unpublish()
{
    m_publisher.reset();
}

void JsonBonjourService::republish()
{
    unpublish();
    publish();
}

void JsonBonjourService::publisherNotification(QAvahiServicePublisher::Notification notification)
{
    logDebug() << "got notification" << int(notification);
}

} // namespace velmo

#include "moc_jsonbonjourservice.cpp"

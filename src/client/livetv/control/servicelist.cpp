/*
 * Turns the stored channel records into a list of services and answers the tuners' questions about
 * it. rebuild() fills a new vector and exchanges the shared pointer under the mutex; a query
 * copies that pointer through all() and then searches without the lock. A published vector is
 * never written again, so a reader that began before a rebuild finishes on the old list.
 */
#include "servicelist.h"

namespace velmo {

namespace {

// A key that the record lacks gives an empty text, 0 or false, not an error.
Service serviceFrom(const QVariantMap &record)
{
    Service service;
    service.name = record["service_name"].toString();
    service.frequency = record["frequency"].toUInt();
    service.programNumber = record["program_id"].toUInt();
    service.sourceId = record["source_id"].toInt();
    service.virtualChannelId = record["virtual_channel_id"].toString();
    service.recordable = record["details"].toMap().value("is_recordable").toBool();
    return service;
}

} // namespace

void ServiceList::rebuild(const QVariantList &records)
{
    // Filled before the lock is taken, so readers wait only for the exchange of a pointer.
    auto services = std::make_shared<std::vector<Service>>();
    for (const QVariant &record : records)
        services->push_back(serviceFrom(record.toMap()));
    const std::lock_guard lock(m_mutex);
    m_services = std::move(services);
}

std::shared_ptr<const std::vector<Service>> ServiceList::all() const
{
    const std::lock_guard lock(m_mutex);
    return m_services;
}

std::shared_ptr<const Service> ServiceList::find(const QString &virtualId) const
{
    const auto services = all();
    for (const Service &service : *services) {
        // The result points at one element but shares ownership of the whole vector, so it
        // outlives a later rebuild.
        if (service.virtualChannelId == virtualId)
            return {services, &service};
    }
    return nullptr;
}

uint ServiceList::frequencyOf(const QString &virtualId) const
{
    const auto service = find(virtualId);
    return service ? service->frequency : 0;
}

QVector<quint32> ServiceList::frequencies() const
{
    const auto services = all();
    QVector<quint32> frequencies;
    for (const Service &service : *services) {
        // Either one is enough: a nameless service with source 5 counts, one with source 0
        // doesn't.
        const bool mayHaveGuide = !service.name.isEmpty() || service.sourceId != 0;
        if (mayHaveGuide && !frequencies.contains(service.frequency))
            frequencies << service.frequency;
    }
    return frequencies;
}

QVector<uint> ServiceList::programsOn(uint frequency) const
{
    const auto services = all();
    QVector<uint> programs;
    for (const Service &service : *services) {
        if (service.frequency == frequency)
            programs << service.programNumber;
    }
    return programs;
}

bool ServiceList::recordable(uint frequency, uint program) const
{
    const auto services = all();
    // Program numbers repeat from one frequency to another, so both have to match.
    return std::any_of(services->begin(), services->end(), [&](const Service &service) {
        return service.frequency == frequency && service.programNumber == program && service.recordable;
    });
}

} // namespace velmo

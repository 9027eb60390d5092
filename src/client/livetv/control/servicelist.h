#pragma once

#include "livetv/tuner/transponder.h"

#include <QVariantList>

#include <memory>
#include <mutex>

namespace velmo {

/// The stored channels as the tuners need them. Rebuilt on the live-TV thread; any thread may ask, and never
/// sees half a list. What it hands out stays valid and unchanged.
class ServiceList {
public:
    /// From the records of the device setting "channels".
    void rebuild(const QVariantList &records);

    /// In the stored order.
    std::shared_ptr<const std::vector<Service>> all() const;
    bool isEmpty() const { return all()->empty(); }
    /// Null when no channel has this id.
    std::shared_ptr<const Service> find(const QString &virtualId) const;
    /// 0 when no channel has this id.
    uint frequencyOf(const QString &virtualId) const;
    /// Each once, but for those whose channels are in no channel table: these have neither name nor source.
    QVector<quint32> frequencies() const;
    QVector<uint> programsOn(uint frequency) const;
    bool recordable(uint frequency, uint program) const;

private:
    mutable std::mutex m_mutex;
    std::shared_ptr<const std::vector<Service>> m_services = std::make_shared<std::vector<Service>>();
};

} // namespace velmo

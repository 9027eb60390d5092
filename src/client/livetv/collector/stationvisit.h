#pragma once

#include "livetv/tuner/transponder.h"
#include "stationreader.h"

#include <QVariantMap>

namespace velmo {

class ServiceList;

/// One visit to the station on which a tuner is locked: puts what the station announces into the guide, under
/// the stored channels that it carries. Its maker says what to read, and how long all may take. Used by one
/// thread; any thread may cancel().
class StationVisit {
public:
    StationVisit(const TVTuner &tuner, quint32 frequency, const ServiceList &services,
                 std::chrono::milliseconds patience);

    /// False when nothing can be read.
    bool begin();
    void cancel() { m_reader.cancel(); }
    bool isCancelled() const { return m_reader.isCancelled(); }

    /// Nothing when the station tells no time.
    std::optional<StationTime> readTime();
    void readChannels();
    /// The new programme numbers, by virtual id, of those stored channels to which the station has given
    /// others.
    const QVariantMap &movedChannels() const { return m_moved; }
    /// The stored ones on this frequency, with the programme numbers that they have now.
    std::vector<Service> channels() const;
    /// All that is announced for the next twelve hours. Needs time and channels, without which there is
    /// nothing, as there is for a channel that the station doesn't list. Tells whether the guide has changed.
    bool readPrograms(const Service &channel);
    /// The same for the first tables, without the descriptions, which come late.
    bool readFirstPrograms(const Service &channel, unsigned tables);

private:
    void findMovedChannels();
    const B_PSIP_Channel *find(const Service &channel) const;
    /// So many of the first tables have come whole.
    bool addPrograms(const Service &channel, const StationReader::Programs &programs,
                     unsigned wholeTables) const;
    /// Up to when these tables list all, in seconds since 1970.
    qint64 endOf(unsigned tables) const;

    const TVTuner &m_tuner;
    const ServiceList &m_services;
    const quint32 m_frequency;
    StationReader m_reader;
    StationTime m_time;
    std::vector<B_PSIP_Channel> m_channels;
    QVariantMap m_moved;
};

} // namespace velmo

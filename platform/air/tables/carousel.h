#pragma once

#include "tables/tables.h"

#include <air/multiplex.h>

namespace velmo::air {

/// Sends a station's tables again and again, each at its own pace, and keeps its guide about today.
class Carousel : public Strand {
public:
    Carousel(Station station, std::vector<Programme> programmes);

    void send(Time from, Time to, Bytes &stream) override;

private:
    struct Table {
        unsigned pid;
        Time interval;
        Sections sections;
    };

    /// In seconds since 1970.
    static int64_t wallTimeAt(Time time);

    void compose(int64_t period);
    void composeGuide(int64_t period, std::vector<Announcement> announced);
    /// Answers its size.
    size_t add(const char *name, const Faults &faults, Table table);
    void packetize(unsigned pid, const Sections &sections, Bytes &stream);

    const Station m_station;
    const std::vector<Programme> m_programmes;
    /// The three hours that the first EIT is about, counted from 1970.
    std::optional<int64_t> m_period;
    std::vector<Table> m_tables;
    std::map<unsigned, uint8_t> m_counters;
};

} // namespace velmo::air

#pragma once

#include "receiver.h"

namespace velmo::psip {

/// A table that may come in several sections, in any order.
template <class Entry>
class Sectioned {
public:
    /// False when it is known already. Another version takes the place of what was there.
    bool add(const transport::Section &section, std::vector<Entry> entries)
    {
        if (section.number > section.lastNumber)
            return false;
        if (section.version != m_version || section.lastNumber != m_lastNumber)
            m_sections.clear();
        m_version = section.version;
        m_lastNumber = section.lastNumber;
        return m_sections.emplace(section.number, std::move(entries)).second;
    }

    bool isWhole() const { return m_sections.size() == m_lastNumber + 1u; }

    std::vector<Entry> entries() const
    {
        std::vector<Entry> all;
        for (const auto &[number, entries] : m_sections)
            all.insert(all.end(), entries.begin(), entries.end());
        return all;
    }

private:
    uint8_t m_version = 0;
    uint8_t m_lastNumber = 0;
    std::map<uint8_t, std::vector<Entry>> m_sections;
};

/// What one station says of itself, read as far as it is asked for. What comes along for other channels is
/// kept for their turn. For the thread that runs the queries.
class StationGuide {
public:
    struct Programme : Event {
        std::string description;
    };
    /// Of one channel; see B_PSIP_GetProgram.
    struct Plan {
        std::vector<Programme> programmes;
        bool isWhole = true;
    };
    struct Wish {
        uint32_t from, to;
        unsigned tables;
        size_t programmes;
        bool descriptions;
    };

    StationGuide(Receiver &receiver, const B_PSIP_Settings &settings)
        : m_receiver(receiver), m_settings(settings)
    {
    }

    std::optional<SystemTime> time();
    std::optional<std::vector<VirtualChannel>> channels(bool terrestrial);
    std::optional<Plan> programmes(uint16_t sourceId, const Wish &wish);

private:
    /// What has come on one PID of the guide.
    template <class Key, class Value>
    struct Gathered {
        std::map<Key, Value> values;
        size_t bytes = 0;
        /// It has been heard out: what is missing now won't come.
        bool exhausted = false;
    };

    /// The clock, the channels and the master table share a PID, and whatever comes there is kept.
    void listenToBase(const std::function<bool()> &hasEnough);
    const Sectioned<Event> &eventsIn(unsigned k, uint16_t sourceId);
    template <class Tables>
    static bool mayCome(const Tables &tables, unsigned k);
    void describe(unsigned k, uint16_t sourceId, const std::vector<Programme *> &programmes);
    Receiver::Milliseconds channelPatience() const;
    Receiver::Milliseconds guidePatience(unsigned k) const;

    Receiver &m_receiver;
    const B_PSIP_Settings m_settings;
    std::optional<SystemTime> m_time;
    std::map<uint8_t, Sectioned<VirtualChannel>> m_channels;
    /// Nothing has come where these are sent, so nothing is waited for there any more.
    bool m_sendsNoBase = false;
    std::optional<GuidePids> m_pids;
    /// By k, and within that by source and by the text's id.
    std::map<unsigned, Gathered<uint16_t, Sectioned<Event>>> m_events;
    std::map<unsigned, Gathered<uint32_t, std::string>> m_texts;
};

} // namespace velmo::psip

#pragma once

#include "recording.h"

#include <fstream>

namespace velmo::air {

/// Plays a recording round and round. Its clocks, time stamps and continuity counters are moved so that they
/// go on evenly, and so that its PCR shows the air's time.
class Loop : public Strand {
public:
    /// Which PID of the file goes out under which.
    using Routes = std::map<unsigned, unsigned>;

    /// Without routes, every packet goes out as it is.
    explicit Loop(std::shared_ptr<const Recording> recording, std::optional<Routes> routes = {},
                  bool scrambled = false);

    void send(Time from, Time to, transport::Bytes &stream) override;

private:
    void sendPackets(int64_t round, int64_t first, int64_t end, transport::Bytes &stream);
    bool route(uint8_t *packet) const;

    const std::shared_ptr<const Recording> m_recording;
    const std::optional<Routes> m_routes;
    const bool m_scrambled;
    std::ifstream m_file;
    /// The packet at which the file stands.
    int64_t m_next = -1;
};

} // namespace velmo::air

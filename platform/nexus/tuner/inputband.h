#pragma once

#include <transport/packet.h>

#include <mutex>

namespace velmo::nexus {

/// What is done with a frontend's stream, from the least to the most. It decides how much of the stream is
/// made, and how often.
enum class Demand {
    /// Nothing, or gathering sections at leisure.
    Tables,
    Watching,
    /// Any packet may be awaited, as in a scan.
    Packets,
};

/// The wire from a frontend to the parser bands. There is one for each frontend, for any thread.
class InputBand {
public:
    /// Called with the band's own lock held, so it must not connect or disconnect.
    class Listener {
    public:
        virtual Demand demand() = 0;
        virtual void receive(const transport::Bytes &packets) = 0;
        /// What follows has nothing to do with what came before.
        virtual void interrupted() = 0;

    protected:
        ~Listener() = default;
    };

    /// Null when there is no such band.
    static InputBand *at(unsigned index);

    void connect(Listener *listener);
    /// Waits for a call that runs.
    void disconnect(Listener *listener);

    Demand demand();
    void send(const transport::Bytes &packets);
    void interrupt();

private:
    std::mutex m_mutex;
    std::vector<Listener *> m_listeners;
};

} // namespace velmo::nexus

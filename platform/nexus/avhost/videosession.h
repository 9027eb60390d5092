#pragma once

#include "avhost/slots.h"
#include "link/switchboard.h"
#include "videowindow/videowindow.h"

#include <sys/types.h>

namespace velmo::nexus {

/// The board's end of a video decoder: checks the pictures that it is lent, passes them to the window and
/// gives them back.
class VideoSession : public Session {
public:
    VideoSession(Screen &screen, Observed<Registers> &registers, Slots::Lease lease,
                 std::shared_ptr<Peer> peer);

    Message handle(const Message &request) override;

private:
    class Returns;
    struct Mapping {
        std::shared_ptr<SharedMemory> memory;
        uint64_t lastUse = 0;
    };

    void show(const ShowPicture &picture, int descriptor);
    std::shared_ptr<SharedMemory> map(int descriptor);

    Slots::Lease m_lease;
    std::shared_ptr<Returns> m_returns;
    /// A decoder goes round a few blocks of memory, and mapping one costs more than showing it.
    std::map<ino_t, Mapping> m_mappings;
    uint64_t m_pictures = 0;
    VideoWindow m_window;
};

} // namespace velmo::nexus

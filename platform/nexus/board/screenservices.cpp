/*
 * Offers two services on the switchboard: one for drawing into a plane, one for screenshots. A
 * drawing client sends shared memory with its size, then the rectangles that it has changed; the
 * session maps the memory and passes both to the screen, whose news goes back to the client as
 * notices. Screenshots travel the other way, in memory created here for each request.
 */
#include "board/screenservices.h"

#include "core/sharedmemory.h"
#include "graphics/screen.h"
#include "link/protocol.h"
#include "link/switchboard.h"

namespace velmo::nexus {

namespace {

// Stands for one attached plane: the screen was attached under this id before the session was
// made, and the destructor detaches it.
class SurfaceSession : public Session {
public:
    SurfaceSession(Screen &screen, unsigned id) : m_screen(screen), m_id(id) {}
    ~SurfaceSession() override { m_screen.detach(m_id); }

    Message handle(const Message &request) override
    {
        // Without mapped memory an update is not shown and gets the empty answer at the end, not
        // Taken.
        if (const auto update = request.as<surfaces::Update>(); update && m_memory) {
            std::vector<Rect> rects;
            for (const NEXUS_Rect &rect : update->rects)
                rects.push_back(Rect::from(rect));
            return show(rects);
        }
        // A new surface is shown whole at once. If its size or memory is refused, the answer is
        // empty.
        if (const auto size = request.as<surfaces::SetSurface>(); size && map(*size, request.descriptor()))
            return show({m_surface.area()});
        if (const auto wishes = request.as<surfaces::SetWishes>())
            m_screen.setWishes(m_id,
                               {wishes->displayed != 0, wishes->frameStarted != 0, wishes->drawsOneEye != 0});
        if (request.as<surfaces::Clear>()) {
            m_memory = nullptr;
            m_screen.clear(m_id);
        }
        return {};
    }

private:
    bool map(const surfaces::SetSurface &size, int descriptor)
    {
        // Tested before the sizes are multiplied. A valid 1280 by 720 surface maps 1280 * 720 * 4
        // = 3686400 bytes.
        if (!surfaces::isValidSize(size.width, size.height))
            return false;
        // Replaces the former mapping even when it fails. m_surface then keeps its old value, but
        // updates are ignored while m_memory is null.
        m_memory = SharedMemory::map(descriptor, size.width * size.height * sizeof(uint32_t));
        if (m_memory)
            m_surface = {static_cast<uint32_t *>(m_memory->data()), int(size.width), int(size.height),
                         int(size.width)};
        return m_memory != nullptr;
    }

    Message show(const std::vector<Rect> &rects)
    {
        m_screen.update(m_id, m_surface, rects);
        return surfaces::Taken();
    }

    Screen &m_screen;
    unsigned m_id;
    // Keeps the pixels mapped that m_surface points to.
    std::shared_ptr<SharedMemory> m_memory;
    Pixels m_surface;
};

class ScreenshotSession : public Session {
public:
    explicit ScreenshotSession(Screen &screen) : m_screen(screen) {}

    Message handle(const Message &) override
    {
        // Kept in a variable because pixels refers to its data until the copy is done.
        Image image = m_screen.snapshot();
        const Pixels pixels = image.pixels();
        const auto memory =
            SharedMemory::create("screenshot", pixels.width * pixels.height * sizeof(uint32_t));
        if (!memory)
            return {};
        std::memcpy(memory->data(), pixels.data, memory->size());
        return {screenshots::Picture{pixels.width, pixels.height}, memory->descriptor()};
    }

private:
    Screen &m_screen;
};

} // namespace

void offerScreenServices(Switchboard &switchboard, Screen &screen)
{
    switchboard.offer(surfaces::service, [&screen](unsigned id, std::shared_ptr<Peer> peer) {
        // The callback shares ownership of the peer, so the peer lives as long as the screen keeps
        // the callback. If the screen refuses the id, there is no session and so no detach.
        const bool attached = screen.attach(id, [peer](const Screen::News &news) {
            peer->notify(surfaces::Notice{news.status, news.displayed, news.frameStarted});
        });
        return attached ? std::make_unique<SurfaceSession>(screen, id) : nullptr;
    });
    switchboard.offer(screenshots::service, [&screen](unsigned, std::shared_ptr<Peer>) {
        return std::make_unique<ScreenshotSession>(screen);
    });
}

} // namespace velmo::nexus

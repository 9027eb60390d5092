/// Surfaces, and the clients that show them.

#include <nexus/surfaceclient.h>

#include "core/handles.h"
#include "core/sharedmemory.h"
#include "graphics/rect.h"
#include "link/link.h"
#include "link/protocol.h"

using namespace velmo::nexus;

namespace {

// A client that shows the surface shares its ownership, so the pixels stay mapped after the
// surface's handle is destroyed, until the client takes another surface, is cleared or goes away
// itself.
struct Surface : Object {
    surfaces::SetSurface size;
    std::shared_ptr<SharedMemory> memory;
};

/// Where there are more rectangles than a message holds, the last one grows around the rest.
surfaces::Update updateOf(const NEXUS_Rect *rects, size_t count, const Rect &surface)
{
    surfaces::Update update;
    size_t used = 0;
    for (size_t i = 0; i < count; ++i) {
        // Clipping comes first, so that a rectangle wholly outside the surface takes no place in
        // the message.
        Rect rect = Rect::from(rects[i]) & surface;
        if (rect.isEmpty())
            continue;
        // The last slot is taken back and written again with the box around both. With {0, 0, 10,
        // 10} in it and {20, 5, 10, 10} to add, it becomes {0, 0, 30, 15}: more may be redrawn
        // than was asked for, but not less.
        if (used == surfaces::Update::maxRects) {
            const Rect last = Rect::from(update.rects[--used]);
            rect =
                Rect::between(std::min(rect.x, last.x), std::min(rect.y, last.y),
                              std::max(rect.right(), last.right()), std::max(rect.bottom(), last.bottom()));
        }
        update.rects[used++] = {int16_t(rect.x), int16_t(rect.y), uint16_t(rect.width),
                                uint16_t(rect.height)};
    }
    return update;
}

class SurfaceClient : public Object {
public:
    bool open(unsigned id)
    {
        return m_link.open(surfaces::service, id,
                           {[this](const Message &notice) { hear(notice); }, nullptr, [this] { rejoin(); }});
    }

    void close() override { m_link.close(); }

    NEXUS_SurfaceClientSettings settings() const
    {
        // The answer comes from two places: the callbacks keep their own descriptions, while
        // drawsOneEye is only remembered among the wishes, which the mutex guards.
        const std::lock_guard lock(m_requestMutex);
        return {m_displayed.get(), m_displayChanged.get(), m_frameStarted.get(), m_wishes.drawsOneEye != 0};
    }

    void setSettings(const NEXUS_SurfaceClientSettings &settings)
    {
        // Setting a callback may wait for a running call, and that call may itself be in update()
        // or setSurface(), waiting for m_requestMutex. So the lock is taken only after all three
        // are set.
        m_displayed.set(settings.displayed);
        m_displayChanged.set(settings.displayChanged);
        m_frameStarted.set(settings.frameStarted);
        const std::lock_guard lock(m_requestMutex);
        // The board learns whether there is a function to call, not which one. The wishes are kept
        // because rejoin() has to send them again.
        m_wishes = {settings.displayed.callback != nullptr, settings.frameStarted.callback != nullptr,
                    settings.drawsOneEye};
        m_link.send(m_wishes);
    }

    NEXUS_SurfaceClientStatus status() const
    {
        // A mutex apart from m_requestMutex, so that reading the status does not wait while
        // another thread holds that one for a call to the board.
        const std::lock_guard lock(m_statusMutex);
        return m_status;
    }

    NEXUS_Error setSurface(std::shared_ptr<Surface> surface)
    {
        const std::lock_guard lock(m_requestMutex);
        // Remembered before the board has answered, and kept even if it does not take it: update()
        // then works with this surface, and rejoin() offers it again.
        m_surface = std::move(surface);
        return sendSurface();
    }

    NEXUS_Error update(const NEXUS_Rect *rects, size_t count)
    {
        const std::lock_guard lock(m_requestMutex);
        // This is so before the first setSurface() and again after clear().
        if (!m_surface)
            return NEXUS_NOT_INITIALIZED;
        return handOver(
            updateOf(rects, count, {0, 0, int(m_surface->size.width), int(m_surface->size.height)}));
    }

    void clear()
    {
        const std::lock_guard lock(m_requestMutex);
        // Forgotten under the same lock as the message, or else a rejoin() could bring back a
        // surface that was just cleared.
        m_surface = nullptr;
        m_link.send(surfaces::Clear());
    }

private:
    // Waits for the board's answer; without a Taken the request counts as failed. Callers hold
    // m_requestMutex throughout, which keeps surfaces and updates in order.
    NEXUS_Error handOver(const Message &request) const
    {
        return m_link.call<surfaces::Taken>(request) ? NEXUS_SUCCESS : NEXUS_NOT_AVAILABLE;
    }

    // Needs m_requestMutex held and a surface in m_surface, which it does not check.
    NEXUS_Error sendSurface() const { return handOver({m_surface->size, m_surface->memory->descriptor()}); }

    void hear(const Message &message)
    {
        const auto notice = message.as<surfaces::Notice>();
        if (!notice)
            return;
        const std::lock_guard lock(m_statusMutex);
        const NEXUS_SurfaceClientStatus old = std::exchange(m_status, notice->status);
        // The frame number does not go back: if 120 was known and a notice says 3, it stays 120,
        // while the rest of the status is taken from the notice.
        m_status.frame = std::max(m_status.frame, old.frame);
        // Only a new size or orientation counts as a change of display; a notice with just a new
        // frame number does not fire this. Firing under the lock is fine, since the callback runs
        // on its own thread and fire() does not wait for it.
        if (old.width != m_status.width || old.height != m_status.height ||
            old.orientation != m_status.orientation)
            m_displayChanged.fire();
        if (notice->displayed)
            m_displayed.fire();
        if (notice->frameStarted)
            m_frameStarted.fire();
    }

    // Tells the board again all that this client has asked for, the wishes before the surface. The
    // display callback fires without any comparison, so the caller gets a reason to look at the
    // status anew.
    void rejoin()
    {
        const std::lock_guard lock(m_requestMutex);
        m_link.send(m_wishes);
        if (m_surface)
            sendSurface();
        m_displayChanged.fire();
    }

    Callback m_displayed{*this};
    Callback m_displayChanged{*this};
    Callback m_frameStarted{*this};

    /// Held while the board is told, so that it hears of changes in their order.
    mutable std::mutex m_requestMutex;
    surfaces::SetWishes m_wishes = {};
    std::shared_ptr<Surface> m_surface;

    mutable std::mutex m_statusMutex;
    NEXUS_SurfaceClientStatus m_status;

    // Declared last and so destroyed first: its handlers use the callbacks, mutexes and status
    // above, which must still be there.
    Link m_link;
};

} // namespace

void NEXUS_Surface_GetDefaultCreateSettings(NEXUS_SurfaceCreateSettings *settings)
{
    *settings = {};
}

NEXUS_SurfaceHandle NEXUS_Surface_Create(const NEXUS_SurfaceCreateSettings *settings)
{
    if (settings->pixelFormat != NEXUS_PixelFormat_eA8_R8_G8_B8 ||
        !surfaces::isValidSize(settings->width, settings->height))
        return nullptr;
    const auto surface = std::make_shared<Surface>();
    surface->size = {settings->width, settings->height};
    // Four bytes for each pixel and no gap between rows: 1280 x 720 takes 3686400 bytes, and
    // NEXUS_Surface_GetMemory() reports a row as 5120.
    surface->memory = SharedMemory::create("surface", settings->width * settings->height * sizeof(uint32_t));
    return surface->memory ? handles::add<NEXUS_SurfaceHandle>(surface) : nullptr;
}

void NEXUS_Surface_Destroy(NEXUS_SurfaceHandle surface)
{
    handles::close<Surface>(surface);
}

NEXUS_Error NEXUS_Surface_GetMemory(NEXUS_SurfaceHandle handle, NEXUS_SurfaceMemory *memory)
{
    const auto surface = handles::find<Surface>(handle);
    *memory = surface ? NEXUS_SurfaceMemory{surface->memory->data(), surface->size.width * 4}
                      : NEXUS_SurfaceMemory();
    return surface ? NEXUS_SUCCESS : NEXUS_INVALID_PARAMETER;
}

NEXUS_SurfaceClientHandle NEXUS_SurfaceClient_Acquire(unsigned id)
{
    const auto client = std::make_shared<SurfaceClient>();
    // If the link does not open, no handle is made and the client ends with this function.
    return client->open(id) ? handles::add<NEXUS_SurfaceClientHandle>(client) : nullptr;
}

void NEXUS_SurfaceClient_Release(NEXUS_SurfaceClientHandle client)
{
    handles::close<SurfaceClient>(client);
}

void NEXUS_SurfaceClient_GetSettings(NEXUS_SurfaceClientHandle handle, NEXUS_SurfaceClientSettings *settings)
{
    const auto client = handles::find<SurfaceClient>(handle);
    *settings = client ? client->settings() : NEXUS_SurfaceClientSettings();
}

NEXUS_Error NEXUS_SurfaceClient_SetSettings(NEXUS_SurfaceClientHandle handle,
                                            const NEXUS_SurfaceClientSettings *settings)
{
    const auto client = handles::find<SurfaceClient>(handle);
    if (!client)
        return NEXUS_INVALID_PARAMETER;
    client->setSettings(*settings);
    return NEXUS_SUCCESS;
}

NEXUS_Error NEXUS_SurfaceClient_GetStatus(NEXUS_SurfaceClientHandle handle, NEXUS_SurfaceClientStatus *status)
{
    const auto client = handles::find<SurfaceClient>(handle);
    *status = client ? client->status() : NEXUS_SurfaceClientStatus();
    return client ? NEXUS_SUCCESS : NEXUS_INVALID_PARAMETER;
}

NEXUS_Error NEXUS_SurfaceClient_SetSurface(NEXUS_SurfaceClientHandle clientHandle,
                                           NEXUS_SurfaceHandle surfaceHandle)
{
    const auto client = handles::find<SurfaceClient>(clientHandle);
    const auto surface = handles::find<Surface>(surfaceHandle);
    // A null surface is refused like a stale one, so NEXUS_SurfaceClient_Clear() is the way to
    // show nothing.
    return client && surface ? client->setSurface(surface) : NEXUS_INVALID_PARAMETER;
}

NEXUS_Error NEXUS_SurfaceClient_UpdateSurface(NEXUS_SurfaceClientHandle handle, const NEXUS_Rect *rects,
                                              size_t count)
{
    const auto client = handles::find<SurfaceClient>(handle);
    return client ? client->update(rects, count) : NEXUS_INVALID_PARAMETER;
}

void NEXUS_SurfaceClient_Clear(NEXUS_SurfaceClientHandle handle)
{
    if (const auto client = handles::find<SurfaceClient>(handle))
        client->clear();
}

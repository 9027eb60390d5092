/*
 * Keeps the compositor's state in the board's registers: whether it is open, its settings, and the
 * settings of its clients by id. The objects behind the handles hold little themselves; they mark
 * who may change those registers, and give their part back when closed. A client can be created
 * only through a living compositor handle, and its settings are reached with both handles.
 */
#include <nexus/surfacecompositor.h>

#include "calls/hostobject.h"

using namespace velmo::nexus;

namespace {

struct Compositor : HostObject {
    void close() override
    {
        // This empties the client map too, so client handles that are still open find no entry
        // afterwards.
        board->registers.update([](Registers &registers) { registers.compositor = {}; });
    }

    Callback inactive{*this};
};

struct CompositorClient : HostObject {
    explicit CompositorClient(unsigned id) : id(id) {}

    void close() override
    {
        board->registers.update([this](Registers &registers) { registers.compositor.clients.erase(id); });
    }

    const unsigned id;
};

} // namespace

NEXUS_SurfaceCompositorHandle NEXUS_SurfaceCompositor_Create(unsigned index)
{
    return openWithRegisters<NEXUS_SurfaceCompositorHandle>(
        std::make_shared<Compositor>(),
        [&](Registers &registers) { return index == 0 && !std::exchange(registers.compositor.open, true); });
}

void NEXUS_SurfaceCompositor_Destroy(NEXUS_SurfaceCompositorHandle compositor)
{
    handles::close<Compositor>(compositor);
}

void NEXUS_SurfaceCompositor_GetSettings(NEXUS_SurfaceCompositorHandle compositor,
                                         NEXUS_SurfaceCompositorSettings *settings)
{
    readRegisters<Compositor>(compositor, settings,
                              [](const Registers &registers) { return registers.compositor.settings; });
}

NEXUS_Error NEXUS_SurfaceCompositor_SetSettings(NEXUS_SurfaceCompositorHandle handle,
                                                const NEXUS_SurfaceCompositorSettings *settings)
{
    const auto compositor = handles::find<Compositor>(handle);
    // As an unsigned number a negative orientation is huge, so this one comparison refuses both
    // ends of the range.
    if (!compositor ||
        unsigned(settings->display[0].display3DSettings.orientation) > NEXUS_VideoOrientation_e3D_OverUnder)
        return NEXUS_INVALID_PARAMETER;
    // Set before the registers change, so that a switch to disabled in this very call reaches the
    // new callback.
    compositor->inactive.set(settings->inactiveCallback);
    bool wasEnabled = false;
    compositor->board->registers.update([&](Registers &registers) {
        // The old settings are fetched in the same step that replaces them, so no other change can
        // slip in between.
        wasEnabled = std::exchange(registers.compositor.settings, *settings).enabled;
    });
    // Only the step from enabled to disabled fires; disabling twice fires once.
    if (wasEnabled && !settings->enabled)
        compositor->inactive.fire();
    return NEXUS_SUCCESS;
}

NEXUS_SurfaceCompositorClientHandle
NEXUS_SurfaceCompositor_CreateClient(NEXUS_SurfaceCompositorHandle compositor, unsigned id)
{
    if (!handles::find<Compositor>(compositor))
        return nullptr;
    // An id already in use makes try_emplace() fail and leaves the settings of its present client
    // as they are.
    return openWithRegisters<NEXUS_SurfaceCompositorClientHandle>(
        std::make_shared<CompositorClient>(id),
        [&](Registers &registers) { return registers.compositor.clients.try_emplace(id).second; });
}

void NEXUS_SurfaceCompositor_DestroyClient(NEXUS_SurfaceCompositorClientHandle client)
{
    handles::close<CompositorClient>(client);
}

void NEXUS_SurfaceCompositor_GetClientSettings(NEXUS_SurfaceCompositorHandle compositor,
                                               NEXUS_SurfaceCompositorClientHandle handle,
                                               NEXUS_SurfaceCompositorClientSettings *settings)
{
    const auto client = handles::find<CompositorClient>(handle);
    readRegisters<Compositor>(compositor, settings, [&](const Registers &registers) {
        const auto &clients = registers.compositor.clients;
        return client && clients.count(client->id) ? clients.at(client->id)
                                                   : NEXUS_SurfaceCompositorClientSettings();
    });
}

NEXUS_Error NEXUS_SurfaceCompositor_SetClientSettings(NEXUS_SurfaceCompositorHandle compositor,
                                                      NEXUS_SurfaceCompositorClientHandle handle,
                                                      const NEXUS_SurfaceCompositorClientSettings *settings)
{
    const auto client = handles::find<CompositorClient>(handle);
    return writeRegisters<Compositor>(compositor, [&](Registers &registers) {
        // Without this test the operator[] below would create an entry for a client that is no
        // longer registered.
        if (!client || !registers.compositor.clients.count(client->id))
            return false;
        registers.compositor.clients[client->id] = *settings;
        return true;
    });
}

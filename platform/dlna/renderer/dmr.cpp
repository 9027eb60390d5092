/*
 * Keeps a single renderer behind a handle. The statics are touched only inside loop::call, and
 * Destroy goes through Stop, so the renderer leaves the network before it is deleted.
 */
#include "core/handle.h"
#include "core/loop.h"
#include "renderer.h"

#include <utility>

using namespace velmo::bdlna;

namespace {

// Both on the kit's thread.
BDlna_DmrHandle handle = nullptr;
Renderer *renderer = nullptr;

} // namespace

void BDlna_Dmr_GetDefaultSettings(BDlna_DmrSettings *settings)
{
    *settings = {};
}

BDlna_DmrHandle BDlna_Dmr_Create(const BDlna_DmrSettings *settings)
{
    BDlna_DmrHandle dmr = nullptr;
    loop::call([&] {
        // Null comes back while a renderer exists, before the network has its settings, or for a
        // stale media interface.
        if (renderer || !Network::instance().settings || !MediaInterface::of(settings->mmi))
            return;
        handle = dmr = newHandle<BDlna_Dmr>();
        renderer = new Renderer(*settings);
        Network::instance().add(renderer);
    });
    return dmr;
}

int BDlna_Dmr_Stop(BDlna_DmrHandle dmr)
{
    int result = BDlna_Error_eInvalidHandle;
    loop::call([&] {
        if (!dmr || dmr != handle)
            return;
        // The handle and the object stay, so Create gives null until Destroy.
        Network::instance().remove(renderer);
        result = BDlna_Error_eSuccess;
    });
    return result;
}

void BDlna_Dmr_Destroy(BDlna_DmrHandle dmr)
{
    loop::call([&] {
        if (BDlna_Dmr_Stop(dmr) != BDlna_Error_eSuccess)
            return;
        handle = nullptr;
        delete std::exchange(renderer, nullptr);
    });
}

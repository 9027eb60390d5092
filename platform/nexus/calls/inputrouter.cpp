#include <nexus/inputrouter.h>

#include "calls/hostobject.h"

using namespace velmo::nexus;

namespace {

struct Router : HostObject {};

struct RouterClient : HostObject {
    explicit RouterClient(unsigned id) : id(id) {}
    void close() override { board->inputRouter.removeClient(id); }

    const unsigned id;
};

} // namespace

NEXUS_InputRouterHandle NEXUS_InputRouter_Create(unsigned index)
{
    const auto router = std::make_shared<Router>();
    return router->board && index == 0 ? handles::add<NEXUS_InputRouterHandle>(router) : nullptr;
}

void NEXUS_InputRouter_Destroy(NEXUS_InputRouterHandle router)
{
    handles::close<Router>(router);
}

NEXUS_InputRouterClientHandle NEXUS_InputRouter_CreateClient(NEXUS_InputRouterHandle handle, unsigned id)
{
    const auto router = handles::find<Router>(handle);
    if (!router || !router->board->inputRouter.addClient(id))
        return nullptr;
    return handles::add<NEXUS_InputRouterClientHandle>(std::make_shared<RouterClient>(id));
}

void NEXUS_InputRouter_DestroyClient(NEXUS_InputRouterClientHandle client)
{
    handles::close<RouterClient>(client);
}

void NEXUS_InputRouter_GetClientSettings(NEXUS_InputRouterClientHandle handle,
                                         NEXUS_InputRouterClientSettings *settings)
{
    const auto client = handles::find<RouterClient>(handle);
    *settings = client ? client->board->inputRouter.settings(client->id) : NEXUS_InputRouterClientSettings();
}

NEXUS_Error NEXUS_InputRouter_SetClientSettings(NEXUS_InputRouterClientHandle handle,
                                                const NEXUS_InputRouterClientSettings *settings)
{
    const auto client = handles::find<RouterClient>(handle);
    return client && client->board->inputRouter.setSettings(client->id, *settings) ? NEXUS_SUCCESS
                                                                                   : NEXUS_INVALID_PARAMETER;
}

void NEXUS_InputRouter_GetDefaultCode(NEXUS_InputRouterCode *code)
{
    *code = {};
}

NEXUS_Error NEXUS_InputRouter_SendCode(NEXUS_InputRouterHandle handle, const NEXUS_InputRouterCode *code)
{
    const auto router = handles::find<Router>(handle);
    if (!router || code->group >= 32 || code->deviceType >= 32)
        return NEXUS_INVALID_PARAMETER;
    router->board->inputRouter.send(*code);
    return NEXUS_SUCCESS;
}

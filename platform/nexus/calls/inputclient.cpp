#include <nexus/inputclient.h>

#include "core/boundedqueue.h"
#include "core/handles.h"
#include "link/link.h"
#include "link/protocol.h"

#include <atomic>

using namespace velmo::nexus;

namespace {

struct InputClient : Object {
    void close() override { link.close(); }

    void hear(const Message &message)
    {
        const auto notice = message.as<input::Notice>();
        if (notice && (filterMask >> notice->code.deviceType & 1)) {
            codes.push(notice->code);
            codeAvailable.fire();
        }
    }

    std::atomic<uint32_t> filterMask = NEXUS_InputClientSettings().filterMask;
    Callback codeAvailable{*this};
    BoundedQueue<NEXUS_InputRouterCode> codes;
    Link link;
};

} // namespace

NEXUS_InputClientHandle NEXUS_InputClient_Acquire(unsigned id)
{
    const auto client = std::make_shared<InputClient>();
    Link::Handlers handlers;
    handlers.notice = [client = client.get()](const Message &notice) { client->hear(notice); };
    return client->link.open(input::service, id, handlers) ? handles::add<NEXUS_InputClientHandle>(client)
                                                           : nullptr;
}

void NEXUS_InputClient_Release(NEXUS_InputClientHandle client)
{
    handles::close<InputClient>(client);
}

void NEXUS_InputClient_GetSettings(NEXUS_InputClientHandle handle, NEXUS_InputClientSettings *settings)
{
    const auto client = handles::find<InputClient>(handle);
    *settings = client ? NEXUS_InputClientSettings{client->filterMask, client->codeAvailable.get()}
                       : NEXUS_InputClientSettings();
}

NEXUS_Error NEXUS_InputClient_SetSettings(NEXUS_InputClientHandle handle,
                                          const NEXUS_InputClientSettings *settings)
{
    const auto client = handles::find<InputClient>(handle);
    if (!client)
        return NEXUS_INVALID_PARAMETER;
    client->filterMask = settings->filterMask;
    if (client->codeAvailable.set(settings->codeAvailable) && !client->codes.isEmpty())
        client->codeAvailable.fire();
    return NEXUS_SUCCESS;
}

NEXUS_Error NEXUS_InputClient_GetCodes(NEXUS_InputClientHandle handle, NEXUS_InputRouterCode *codes,
                                       unsigned capacity, unsigned *count)
{
    const auto client = handles::find<InputClient>(handle);
    *count = client ? unsigned(client->codes.pop(codes, capacity)) : 0;
    return client ? NEXUS_SUCCESS : NEXUS_INVALID_PARAMETER;
}

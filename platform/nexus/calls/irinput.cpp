#include <nexus/irinput.h>

#include "calls/hostobject.h"
#include "core/boundedqueue.h"

using namespace velmo::nexus;

namespace {

struct IrInput : HostObject {
    void close() override { board->remote.setReceiver(nullptr); }

    Callback dataReady{*this};
    BoundedQueue<NEXUS_IrInputEvent> events;
};

} // namespace

void NEXUS_IrInput_GetDefaultSettings(NEXUS_IrInputSettings *settings)
{
    *settings = {};
}

NEXUS_IrInputHandle NEXUS_IrInput_Open(unsigned index, const NEXUS_IrInputSettings *settings)
{
    const auto input = std::make_shared<IrInput>();
    if (!input->board || index != 0 || !settings || settings->mode != NEXUS_IrInputMode_eRc6)
        return nullptr;
    input->dataReady.set(settings->dataReady);
    const bool free =
        input->board->remote.setReceiver([input = input.get()](const NEXUS_IrInputEvent &event) {
            input->events.push(event);
            input->dataReady.fire();
        });
    return free ? handles::add<NEXUS_IrInputHandle>(input) : nullptr;
}

void NEXUS_IrInput_Close(NEXUS_IrInputHandle input)
{
    handles::close<IrInput>(input);
}

NEXUS_Error NEXUS_IrInput_GetEvents(NEXUS_IrInputHandle handle, NEXUS_IrInputEvent *events, size_t capacity,
                                    size_t *count, bool *overflow)
{
    const auto input = handles::find<IrInput>(handle);
    *count = input ? input->events.pop(events, capacity) : 0;
    *overflow = input && input->events.takeOverflow();
    return input ? NEXUS_SUCCESS : NEXUS_INVALID_PARAMETER;
}

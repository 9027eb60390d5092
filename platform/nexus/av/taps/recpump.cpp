/*
 * Records the transport packets of the attached PID channels, whole and in the order they arrive,
 * into one buffer. Channels can be added and removed whether or not the pump is started; take
 * ignores packets while it is not. The reader borrows the buffer with GetDataBuffer and makes room
 * again with DataReadComplete.
 */
#include <nexus/recpump.h>

#include "taps/tap.h"

using namespace velmo;
using namespace velmo::nexus;

namespace {

class Recpump : public Tap {
public:
    explicit Recpump(const NEXUS_RecpumpOpenSettings &opened) : m_opened(opened) {}

    // A second start is refused and leaves the pump running.
    NEXUS_Error start() { return std::exchange(m_started, true) ? NEXUS_INVALID_PARAMETER : NEXUS_SUCCESS; }

    void stop()
    {
        // The channels stay attached, so the next start records them again.
        m_started = false;
        dropAll();
    }

    Callback dataReady{*this};
    Callback overflow{*this};

private:
    void take(transport::Packet packet) override
    {
        if (!m_started)
            return;
        // Bytes that are lent but not yet returned also take up room. With a bufferSize of 1000,
        // five packets make 940 bytes and a sixth is dropped whole.
        if (!keep(packet.bytes, transport::packetSize, m_opened.data.bufferSize))
            overflow.fire();
        // Fires again for each packet while the threshold is reached, not just when it is crossed.
        if (waiting() >= m_opened.data.dataReadyThreshold)
            dataReady.fire();
    }

    const NEXUS_RecpumpOpenSettings m_opened;
    bool m_started = false;
};

} // namespace

void NEXUS_Recpump_GetDefaultOpenSettings(NEXUS_RecpumpOpenSettings *settings)
{
    *settings = {};
}

NEXUS_RecpumpHandle NEXUS_Recpump_Open(unsigned, const NEXUS_RecpumpOpenSettings *settings)
{
    return handles::add<NEXUS_RecpumpHandle>(
        std::make_shared<Recpump>(settings ? *settings : NEXUS_RecpumpOpenSettings()));
}

void NEXUS_Recpump_Close(NEXUS_RecpumpHandle recpump)
{
    handles::close<Recpump>(recpump);
}

void NEXUS_Recpump_GetSettings(NEXUS_RecpumpHandle recpump, NEXUS_RecpumpSettings *settings)
{
    *settings = {};
    if (const auto self = handles::find<Recpump>(recpump))
        settings->data = {self->dataReady.get(), self->overflow.get()};
}

NEXUS_Error NEXUS_Recpump_SetSettings(NEXUS_RecpumpHandle recpump, const NEXUS_RecpumpSettings *settings)
{
    const auto self = handles::find<Recpump>(recpump);
    if (!self)
        return NEXUS_INVALID_PARAMETER;
    // Both callbacks are replaced, so a change of one should start from GetSettings.
    self->dataReady.set(settings->data.dataReady);
    self->overflow.set(settings->data.overflow);
    return NEXUS_SUCCESS;
}

NEXUS_Error NEXUS_Recpump_AddPidChannel(NEXUS_RecpumpHandle recpump, NEXUS_PidChannelHandle channel,
                                        const NEXUS_RecpumpAddPidChannelSettings *)
{
    return with<Recpump>(recpump, [=](Recpump &self) { return self.attach(channel); });
}

NEXUS_Error NEXUS_Recpump_RemovePidChannel(NEXUS_RecpumpHandle recpump, NEXUS_PidChannelHandle channel)
{
    // What was already recorded from the channel stays in the buffer.
    return with<Recpump>(recpump, [=](Recpump &self) { return self.detach(channel); });
}

void NEXUS_Recpump_RemoveAllPidChannels(NEXUS_RecpumpHandle recpump)
{
    with<Recpump>(recpump, [](Recpump &self) { self.detachAll(); });
}

NEXUS_Error NEXUS_Recpump_Start(NEXUS_RecpumpHandle recpump)
{
    return with<Recpump>(recpump, [](Recpump &self) { return self.start(); });
}

void NEXUS_Recpump_Stop(NEXUS_RecpumpHandle recpump)
{
    with<Recpump>(recpump, [](Recpump &self) { self.stop(); });
}

NEXUS_Error NEXUS_Recpump_GetDataBuffer(NEXUS_RecpumpHandle recpump, const void **data, size_t *size)
{
    return lendFrom<Recpump>(recpump, data, size);
}

NEXUS_Error NEXUS_Recpump_DataReadComplete(NEXUS_RecpumpHandle recpump, size_t size)
{
    return with<Recpump>(recpump, [=](Recpump &self) { return self.giveBack(size); });
}

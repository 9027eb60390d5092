/*
 * Gives a reader the sections of one PID channel that match a filter, or its transport packets
 * whole. Once started, the filter gets packets through take and keeps what passes in the tap's
 * buffer. The reader is told by dataReady, borrows the bytes with GetBuffer and returns them with
 * ReadComplete.
 */
#include <nexus/message.h>

#include "taps/tap.h"

#include <transport/section.h>

using namespace velmo;
using namespace velmo::nexus;

namespace {

bool passes(const NEXUS_MessageFilter &filter, const uint8_t *section, size_t size)
{
    bool excludes = false;
    bool differs = false;
    for (size_t i = 0; i < NEXUS_MESSAGE_FILTER_SIZE; ++i) {
        // Byte 2, the low part of the section length, is skipped: index 2 looks at byte 3.
        const size_t at = i < 2 ? i : i + 1;
        // Bytes past the end differ in every bit, so a short section passes only where the mask
        // ignores them.
        const uint8_t difference = at < size ? section[at] ^ filter.coefficient[i] : 0xFF;
        if (difference & ~filter.mask[i])
            return false;
        // The bits that are clear in the exclusion must not all match. With coefficient 0x06 and
        // exclusion 0xC1, byte 0xC7 counts as equal and 0xC9 as different; the mask has to ignore
        // those bits too.
        excludes = excludes || filter.exclusion[i] != 0xFF;
        differs = differs || difference & ~filter.exclusion[i];
    }
    return !excludes || differs;
}

class MessageFilter : public Tap {
public:
    explicit MessageFilter(const NEXUS_MessageSettings &opened) : settings(opened)
    {
        m_dataReady.set(settings.dataReady);
    }

    NEXUS_Error start(const NEXUS_MessageStartSettings &start)
    {
        if (isAttached())
            return NEXUS_INVALID_PARAMETER;
        // Both are set before attaching, since take reads them; a new gatherer keeps half a
        // section of the last channel from being continued.
        m_start = start;
        m_gatherer = {};
        return attach(start.pidChannel);
    }

    void stop()
    {
        // Detached first, so that nothing is added after the buffer is dropped.
        detachAll();
        dropAll();
    }

    const NEXUS_MessageSettings settings;

private:
    bool wantsOnlySections() const override { return m_start.format == NEXUS_MessageFormat_ePsi; }

    void take(transport::Packet packet) override
    {
        if (m_start.format == NEXUS_MessageFormat_eTs)
            return deliver(packet.bytes, transport::packetSize);
        m_gatherer.take(packet, [this](const uint8_t *section, size_t size) {
            if (passes(m_start.filter, section, size))
                deliver(section, size);
        });
    }

    void deliver(const uint8_t *data, size_t size)
    {
        // A message that does not fit is dropped whole; a bufferSize of 0 falls back to the one
        // given at opening.
        keep(data, size, m_start.bufferSize ? m_start.bufferSize : settings.bufferSize);
        m_dataReady.fire();
    }

    NEXUS_MessageStartSettings m_start;
    transport::SectionGatherer m_gatherer;
    Callback m_dataReady{*this};
};

} // namespace

void NEXUS_Message_GetDefaultSettings(NEXUS_MessageSettings *settings)
{
    *settings = {};
}

NEXUS_MessageHandle NEXUS_Message_Open(const NEXUS_MessageSettings *settings)
{
    return handles::add<NEXUS_MessageHandle>(
        std::make_shared<MessageFilter>(settings ? *settings : NEXUS_MessageSettings()));
}

void NEXUS_Message_Close(NEXUS_MessageHandle message)
{
    handles::close<MessageFilter>(message);
}

void NEXUS_Message_GetSettings(NEXUS_MessageHandle message, NEXUS_MessageSettings *settings)
{
    *settings = {};
    with<MessageFilter>(message, [=](MessageFilter &self) { *settings = self.settings; });
}

void NEXUS_Message_GetDefaultStartSettings(NEXUS_MessageHandle, NEXUS_MessageStartSettings *settings)
{
    *settings = {};
}

NEXUS_Error NEXUS_Message_Start(NEXUS_MessageHandle message, const NEXUS_MessageStartSettings *settings)
{
    return with<MessageFilter>(message, [=](MessageFilter &self) { return self.start(*settings); });
}

void NEXUS_Message_Stop(NEXUS_MessageHandle message)
{
    with<MessageFilter>(message, [](MessageFilter &self) { self.stop(); });
}

NEXUS_Error NEXUS_Message_GetBuffer(NEXUS_MessageHandle message, const void **data, size_t *size)
{
    return lendFrom<MessageFilter>(message, data, size);
}

NEXUS_Error NEXUS_Message_ReadComplete(NEXUS_MessageHandle message, size_t size)
{
    // Less than all may be returned: of 300 bytes, giving back 100 leaves 200 at the front of the
    // next GetBuffer.
    return with<MessageFilter>(message, [=](MessageFilter &self) { return self.giveBack(size); });
}

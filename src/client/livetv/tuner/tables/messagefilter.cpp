/*
 * Wraps a NEXUS message filter that records the raw transport packets of one PID. The constructor
 * opens and starts the capture, the destructor stops and closes it, and in between read() hands
 * the waiting packets to a callback. Callers check started() before they read. The PID channel
 * stays the caller's to close.
 */
#include "messagefilter.h"

#include "sectionassembler.h"

#include <basekit/logger.h>

namespace velmo {

MessageFilter::MessageFilter(NEXUS_PidChannelHandle channel, unsigned pid,
                             const NEXUS_CallbackDesc &dataReady)
    : m_pid(pid)
{
    NEXUS_MessageSettings settings;
    NEXUS_Message_GetDefaultSettings(&settings);
    settings.bufferSize = 256 * 1024;
    settings.maxContiguousMessageSize = 0;
    settings.dataReady = dataReady;
    m_message = NEXUS_Message_Open(&settings);
    if (!m_message) {
        logError() << "unable to open message";
        return;
    }

    NEXUS_MessageStartSettings start;
    NEXUS_Message_GetDefaultStartSettings(m_message, &start);
    start.pidChannel = channel;
    start.format = NEXUS_MessageFormat_eTs;
    if (const NEXUS_Error error = NEXUS_Message_Start(m_message, &start)) {
        logError() << "failed to start message filter, error" << error;
        // Leaves the handle null, so that started() answers false and the destructor doesn't close
        // it a second time.
        NEXUS_Message_Close(std::exchange(m_message, nullptr));
    }
}

MessageFilter::~MessageFilter()
{
    if (!m_message)
        return;
    NEXUS_Message_Stop(m_message);
    NEXUS_Message_Close(m_message);
}

void MessageFilter::read(const std::function<void(const uint8_t *)> &reader)
{
    const void *buffer = nullptr;
    size_t size = 0;
    if (const NEXUS_Error error = NEXUS_Message_GetBuffer(m_message, &buffer, &size)) {
        logError() << "NEXUS_Message_GetBuffer failed, rc" << error;
        return;
    }

    // 376 bytes give packets at offsets 0 and 188; 200 bytes aren't whole packets, so none is
    // shown.
    if (size % packetSize != 0) {
        logError() << "invalid message size" << size;
    } else if (size != 0 && !buffer) {
        logError() << "buffer is empty";
    } else {
        for (size_t offset = 0; offset < size; offset += packetSize) {
            const uint8_t *packet = static_cast<const uint8_t *>(buffer) + offset;
            if (packet[0] != syncByte)
                logError() << "TS header is not 0x47";
            else if (packetPid(packet) != m_pid)
                logError() << "PID is different than filter";
            else
                reader(packet);
        }
    }
    // The whole buffer is given back, bad packets included, so a reader must copy what it wants to
    // keep.
    NEXUS_Message_ReadComplete(m_message, size);
}

} // namespace velmo

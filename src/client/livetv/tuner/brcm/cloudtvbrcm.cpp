/*
 * Carries the transport stream of one tuner from its NEXUS record pump to the ZuvadAR library, on
 * a thread that lives as long as a recording. init() hooks the pump's data callback to the wake
 * event, startRecording() starts pump and thread, and run() passes each filled buffer to feed(),
 * which copies it into a block of its own. The steering calls hold the mutex. run() does not take
 * it, so endRecording() can wait for the thread with the mutex held.
 */
#include "cloudtvbrcm.h"

#include "livetv/tuner/feedblock.h"

#include <basekit/logger.h>
#include <basekit/memoryutils.h>
#include <tessar/zuvadar.h>

#include <csignal>
#include <cstring>
#include <unistd.h>

namespace velmo {

using namespace std::chrono_literals;

namespace {

const bool zuvadArFeedAllowed = !qEnvironmentVariableIsSet("DISABLE_ZUVADAR");

void giveUpForLackOfMemory(size_t size, int error)
{
    logError() << "FAILED to allocate memory, size" << size << "error" << qt_error_string(error);
    logError() << qPrintable(QString("free memory %1mB").arg(MemoryUtils::freeMemory() / 1024));
    MemoryUtils::dumpStats();
    kill(getpid(), SIGTERM);
}

} // namespace

bool ZuvadARBRCM::init(int tuner, NEXUS_RecpumpHandle recpump)
{
    logInfo() << Q_FUNC_INFO << "tuner:" << tuner;
    const std::lock_guard lock(m_mutex);
    // Must come before the new pump is stored: it ends the thread that reads the old pump and then
    // stops that pump.
    endRecording();
    m_tunerIndex = tuner;
    m_recpump = recpump;
    if (!recpump) {
        logError() << Q_FUNC_INFO << "invalid recpump";
        return false;
    }

    NEXUS_RecpumpSettings settings;
    NEXUS_Recpump_GetSettings(recpump, &settings);
    settings.data.dataReady = m_wake.setter();
    settings.data.overflow.callback = [](void *, int) { logDebug() << "the record pump has overflowed"; };
    if (const NEXUS_Error error = NEXUS_Recpump_SetSettings(recpump, &settings))
        logWarning() << Q_FUNC_INFO << "NEXUS_Recpump_SetSettings failed. rc" << error;
    logDebug() << "cloud tv for brcm started successfully on tuner" << tuner;
    return true;
}

void ZuvadARBRCM::startRecording(uint frequency)
{
    const std::lock_guard lock(m_mutex);
    if (m_recording) {
        logWarning() << Q_FUNC_INFO << "zuvadar is already recording";
        return;
    }
    logInfo() << "Starting recording for ZuvadAR (tuner " << m_tunerIndex.load() << ")";
    if (!m_recpump) {
        logError() << Q_FUNC_INFO << "invalid recpump";
        return;
    }
    if (frequency == 0) {
        logError() << "invalid freq for tuner" << m_tunerIndex.load() << "aborting cloud tv";
        return;
    }
    NEXUS_Recpump_Start(m_recpump);
    m_frequency = frequency;
    // Set before start(), or the new thread could find the flag false and leave its loop at once.
    // The frequency is in place by then too, since feed() reads it without the lock.
    m_recording = true;
    start();
}

void ZuvadARBRCM::stopRecording()
{
    const std::lock_guard lock(m_mutex);
    endRecording();
}

void ZuvadARBRCM::stop()
{
    const std::lock_guard lock(m_mutex);
    endRecording();
    m_recpump = nullptr;
}

void ZuvadARBRCM::endRecording()
{
    // Only the call that turns the flag off goes on, so stopping twice, or without a recording,
    // does nothing.
    if (!m_recording.exchange(false))
        return;
    logInfo() << "Stopping recording for ZuvadAR (tuner " << m_tunerIndex.load() << ")";
    // Cuts short the thread's wait of up to a second. The pump is stopped only after the thread
    // has ended, since run() may still be reading its buffer.
    m_wake.set();
    if (!wait(1500)) {
        logWarning() << Q_FUNC_INFO << "thread exit with timeout";
        wait();
    }
    NEXUS_Recpump_Stop(m_recpump);
    m_bytesRead = 0;
}

void ZuvadARBRCM::monitor() const
{
    logInfo() << "##### Tuner" << m_tunerIndex.load() << "Data read:" << bytesRead() << "#####";
}

void ZuvadARBRCM::run()
{
    logDebug() << "cloud tv recording started on tuner" << m_tunerIndex.load();
    while (m_recording) {
        m_wake.wait(1s);
        const void *data = nullptr;
        size_t size = 0;
        if (NEXUS_Recpump_GetDataBuffer(m_recpump, &data, &size) != NEXUS_SUCCESS || !data || size == 0)
            continue;
        if (zuvadArFeedAllowed && m_mayFeed())
            feed(data, size);
        // Gives the buffer back even when nothing was fed, so that the pump has room for new data.
        NEXUS_Recpump_DataReadComplete(m_recpump, size);
    }
    logInfo() << "ZuvadAR Thread ended";
}

void ZuvadARBRCM::feed(const void *data, size_t size)
{
    void *memory = nullptr;
    // Head and stream share one allocation, so a single free() releases both. With 8-byte pointers
    // the packed head takes 12 bytes, and 1880 bytes of stream need 1892.
    if (const int error = posix_memalign(&memory, size_t(getpagesize()), sizeof(FeedBlock) + size)) {
        giveUpForLackOfMemory(size, error);
        return;
    }
    auto *block = new (memory) FeedBlock{this, uint32_t(size)};
    auto *bytes = reinterpret_cast<unsigned char *>(block + 1);
    memcpy(bytes, data, size);

    ZuvadARPacket packet{bytes, uint32_t(size), 0, uint32_t(m_tunerIndex), m_frequency, block};
    try {
        if (ZuvadAR_FeedZuvadARData(&packet) != 0) {
            // A block that the library refuses is still ours to release, and its bytes are not
            // counted.
            free(block);
            return;
        }
    } catch (const std::exception &error) {
        logError() << "Exception caught when feeding cloudtv: " << error.what();
    } catch (...) {
        logError() << "Unknown exception caught when feeding cloudtv";
    }
    m_bytesRead += size;
}

} // namespace velmo

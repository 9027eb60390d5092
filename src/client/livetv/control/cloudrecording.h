#pragma once

#include <QFuture>

#include <atomic>

struct ZuvadARPacket;

namespace velmo {

/// Starts the cloud recording library, and stops it at its own end. Owned by LiveTVController; start it on
/// the GUI thread.
class CloudRecording {
public:
    ~CloudRecording();

    /// With true, a pool thread starts the library; with false nothing starts.
    void startZuvadAR(bool start);
    /// From the request on, unless the start fails. Any thread.
    bool started() const { return m_started; }

private:
    std::atomic<bool> m_started{false};
    QFuture<void> m_job;
};

// What the library is lent. It calls them on its own threads, several at once.

void zuvadARdeletePacket(ZuvadARPacket *packet);
void zuvadARLog(int level, const char *text, const char *file, int line);
/// Writes 20 bytes, also when the chip's engine fails.
void zuvadARSha1(const unsigned char *data, int length, unsigned char *digest, int worker);
void zuvadARAllocateHardwareMemory(unsigned char **buffer, int size);
void zuvadARFreeHardwareMemory(unsigned char *buffer);

} // namespace velmo

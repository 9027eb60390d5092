#pragma once

/// The cloud recording library. It takes the tuners' streams and gives each packet back at once: nothing is
/// kept and nothing leaves the box. Any thread may call; the callbacks come on the library's own.

#include <cstdint>

extern "C" {

struct ZuvadARPacket {
    unsigned char *packetData;
    uint32_t packetLength;
    uint32_t deviceId;
    uint32_t tunerId;
    uint32_t tunedFrequency;
    /// The caller's own; comes back untouched.
    void *hostContext;
};

struct ZuvadARDevice {
    uint32_t deviceId;
    uint32_t numTuners;
};

struct ZuvadARConfig {
    /// Must be 1.
    int configVersion;
    char serverHost[1024];
    char hostId[1024];
    /// In bytes.
    uint32_t packetsQueueMaxSize;
    uint32_t dbMaxSize;
    ZuvadARDevice *devices;
    int numDevices;
    /// PEM; needed only during ZuvadAR_Start.
    char *sslKey;
    int sslKeyLength;
    char *sslCert;
    int sslCertLength;
    void (*tuneExternal)(uint32_t deviceId, uint32_t tunerId, uint32_t frequency);
    /// Called once for each packet that was fed. The record is the library's, what it points to the caller's.
    void (*packetReleaseCallback)(ZuvadARPacket *packet);
    /// Levels: 0 and 1 debug, 2 info, 3 warning, 4 error.
    void (*logCallback)(int level, const char *text, const char *file, int line);
    void (*externalSha1)(const unsigned char *data, int length, unsigned char *digest, int worker);
    void (*allocateHardwareMemory)(unsigned char **buffer, int size);
    void (*freeHardwareMemory)(unsigned char *buffer);
};

/// 0 on success; 1 for a missing record or another configVersion; 2 when it runs already.
int ZuvadAR_Start(ZuvadARConfig *config);
/// Returns when every packet has been released. Not from a callback.
void ZuvadAR_Stop();
/// Not zero while the library runs.
int ZuvadAR_IsStarted();
/// The least level that is logged.
void ZuvadAR_SetLogLevel(int level);
/// Copies the record and answers 0 at once; what it points to must live until it has been released. Answers 1
/// while the library does not run: then no release follows.
int ZuvadAR_FeedZuvadARData(ZuvadARPacket *packet);
}

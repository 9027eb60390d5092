/*
 * Runs the ZuvadAR library for the client: it fetches a key and a certificate from the DRM store,
 * fills in the library's configuration and starts it on a pool thread. A request sets the started
 * flag at once and the job later overwrites it with the real outcome, so a new request and the
 * destructor both wait for the job first. The free functions at the end are lent to the library as
 * callbacks and need no CloudRecording object. Hashing tries the chip first and falls back on Qt.
 */
#include "cloudrecording.h"

#include "application.h"
#include "device/deviceinfo.h"
#include "livetv/tuner/feedblock.h"
#include "settings/localsettings.h"

#include <basekit/logger.h>
#include <nexus/hmacsha.h>
#include <nexus/memory.h>
#include <securestore/drm.h>
#include <tessar/zuvadar.h>

#include <QCryptographicHash>
#include <QtConcurrentRun>

#include <cstring>
#include <memory>

namespace velmo {

namespace {

constexpr uint32_t mebibyte = 1024 * 1024;

using HardwareMemory = std::unique_ptr<void, decltype(&NEXUS_Memory_Free)>;

// Owns its block, which is freed with the object. The default, a null pointer with length 0,
// stands for a failure.
struct Secret {
    HardwareMemory text{nullptr, NEXUS_Memory_Free};
    uint32_t length = 0;
};

/// Empty after a failure.
Secret zuvadArGetSslKey(DrmCustomPrivateDataType_e type)
{
    uint32_t size = 0;
    // Asked twice: without a buffer the call only tells the size, then it fills a block of that
    // size. The second call may write the size anew, and that value becomes the length.
    if (const int result = DRM_CustomPrivate_GetData(type, nullptr, &size)) {
        logError() << "DRM_CustomPrivate_GetData (get data size): " << result;
        return {};
    }
    void *memory = nullptr;
    if (const int result = NEXUS_Memory_Allocate(size, nullptr, &memory)) {
        logError() << "NEXUS_Memory_Allocate" << result;
        return {};
    }
    // Takes ownership before the second call, so that the failing return below frees the block
    // too.
    HardwareMemory text(memory, NEXUS_Memory_Free);
    if (const int result = DRM_CustomPrivate_GetData(type, static_cast<uint8_t *>(memory), &size)) {
        logError() << "DRM_CustomPrivate_GetData (get buffer): " << result;
        return {};
    }
    logInfo() << "Done getting key/cert";
    return {std::move(text), size};
}

bool staticStartZuvadAR(const QString &serverHost, const QString &serialNumber)
{
    // Both stay allocated until this function returns, and so all through ZuvadAR_Start(), which
    // gets bare pointers to them.
    const Secret key = zuvadArGetSslKey(DrmCustomPrivateDataType_eCloudPrivateKey);
    const Secret certificate = zuvadArGetSslKey(DrmCustomPrivateDataType_eCloudCertificate);
    // A missing key or certificate is logged but doesn't end the start: the library gets a null
    // pointer with length 0, and its own result decides.
    if (key.length == 0)
        logError() << "Failed to get client private key. Key length: " << key.length;
    if (certificate.length == 0)
        logError() << "Failed to get client certificate. Certificate length: " << certificate.length;

    ZuvadARDevice device{0, 2};
    ZuvadARConfig config{};
    config.configVersion = 1;
    // qstrncpy() cuts a text that is too long and still ends it with a null byte, so neither field
    // can overflow.
    qstrncpy(config.serverHost, qUtf8Printable(serverHost), sizeof config.serverHost);
    qstrncpy(config.hostId, qUtf8Printable(serialNumber), sizeof config.hostId);
    config.packetsQueueMaxSize = 16 * mebibyte;
    config.dbMaxSize = 40 * mebibyte;
    config.devices = &device;
    config.numDevices = 1;
    config.sslKey = static_cast<char *>(key.text.get());
    config.sslKeyLength = int(key.length);
    config.sslCert = static_cast<char *>(certificate.text.get());
    config.sslCertLength = int(certificate.length);
    config.packetReleaseCallback = zuvadARdeletePacket;
    config.logCallback = zuvadARLog;
    config.externalSha1 = zuvadARSha1;
    config.allocateHardwareMemory = zuvadARAllocateHardwareMemory;
    config.freeHardwareMemory = zuvadARFreeHardwareMemory;

    // After an error the library itself is asked: if it was running already, it still counts as
    // started.
    if (const int result = ZuvadAR_Start(&config)) {
        logError() << "ZuvadAR_Start failed:" << result;
        return ZuvadAR_IsStarted();
    }
    // Debug lines are wanted from the library only at these two levels. zuvadARLog() passes them
    // on without comparing levels again.
    const int level = Logger::instance()->loggingLevel();
    if (level == LOG_LEVEL_DEBUG || level == LOG_LEVEL_TRACE)
        ZuvadAR_SetLogLevel(1);
    logDebug() << "started - ok";
    return true;
}

// Leaves the digest untouched whenever it returns false, so that the caller can still compute it
// another way.
bool hashOnChip(const unsigned char *data, int length, unsigned char *digest, int worker)
{
    void *memory = nullptr;
    if (const int result = NEXUS_Memory_Allocate(length, nullptr, &memory)) {
        logError() << "ERROR: Failed to alloc NEXUS memory, rc" << result << "len is" << length;
        return false;
    }
    const HardwareMemory copy(memory, NEXUS_Memory_Free);
    std::memcpy(memory, data, length);

    NEXUS_HMACSHA_OpSettings settings;
    NEXUS_HMACSHA_GetDefaultOpSettings(&settings);
    settings.dataAddress = memory;
    settings.dataSize = length;
    // Worker 0 uses context 24 and any other number 25, so workers 0 and 1 can hash at the same
    // time without sharing a context.
    settings.context = worker == 0 ? 24 : 25;
    NEXUS_HMACSHA_DigestOutput output;
    if (const int result = NEXUS_HMACSHA_PerformOp(&settings, &output)) {
        logError() << "SHA1 calculation error. NEXUS_HMACSHA_PerformOp() returned: " << result;
        return false;
    }
    std::memcpy(digest, output.digestData, output.digestSize);
    return true;
}

} // namespace

CloudRecording::~CloudRecording()
{
    // A job still under way would write to m_started after this object is gone, and could start
    // the library after the check below.
    m_job.waitForFinished();
    // A later startZuvadAR(false) has cleared the flag, but has not stopped the library.
    if (ZuvadAR_IsStarted())
        ZuvadAR_Stop();
}

void CloudRecording::startZuvadAR(bool start)
{
    logInfo() << "start:" << start;
    // Without the wait, the result of an earlier job could overwrite the flag that is set next.
    // The caller is held up for as long as that start takes.
    m_job.waitForFinished();
    m_started = start;
    if (!start)
        return;
    const Application *application = Application::instance();
    // Host and serial number are read on the calling thread and captured by value, so the job
    // never touches the settings or the device info.
    m_job = QtConcurrent::run([this, host = application->localSettings()->zuvadARServerHost(),
                               serial = application->deviceInfo()->serialNumber()] {
        m_started = staticStartZuvadAR(host, serial);
    });
}

void zuvadARdeletePacket(ZuvadARPacket *packet)
{
    // The library hands back the FeedBlock through hostContext. Differing lengths are only logged;
    // the block is freed in either case.
    auto *block = static_cast<FeedBlock *>(packet->hostContext);
    if (const uint32_t length = block->length; length != packet->packetLength) {
        logWarning() << "##### cloudtv packet size" << length << "and packet len" << packet->packetLength
                     << "are different";
    }
    std::free(block);
}

void zuvadARLog(int level, const char *text, const char *file, int line)
{
    // Indexed by the library's level: 0 and 1 are debug, 2 is info, 3 a warning and 4 an error.
    // Any other number is dropped.
    constexpr LOG_LEVEL_TYPE levels[] = {LOG_LEVEL_DEBUG, LOG_LEVEL_DEBUG, LOG_LEVEL_INFO, LOG_LEVEL_WARNING,
                                         LOG_LEVEL_ERROR};
    if (level < 0 || level >= int(std::size(levels)) ||
        !Application::instance()->localSettings()->logZuvadAr())
        return;
    // The library's own level decides on its debug lines.
    if (levels[level] == LOG_LEVEL_DEBUG || levels[level] <= Logger::instance()->loggingLevel())
        Logger::Helper(levels[level], file, line) << "<ZUVADAR>" << text;
}

void zuvadARSha1(const unsigned char *data, int length, unsigned char *digest, int worker)
{
    if (hashOnChip(data, length, digest, worker))
        return;
    // Wraps the bytes without copying them, which works because the array doesn't outlive this
    // call.
    const auto bytes = QByteArray::fromRawData(reinterpret_cast<const char *>(data), length);
    const QByteArray hash = QCryptographicHash::hash(bytes, QCryptographicHash::Sha1);
    std::memcpy(digest, hash.constData(), hash.size());
}

void zuvadARAllocateHardwareMemory(unsigned char **buffer, int size)
{
    void *memory = nullptr;
    NEXUS_Memory_Allocate(size, nullptr, &memory);
    *buffer = static_cast<unsigned char *>(memory);
}

void zuvadARFreeHardwareMemory(unsigned char *buffer)
{
    if (buffer)
        NEXUS_Memory_Free(buffer);
}

} // namespace velmo

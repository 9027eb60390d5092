/*
 * Opens a local file twice: first through stdio, to probe its type, length and tracks, then as a
 * NEXUS_FilePlay for the playback to read. The second opening depends on the transport type found
 * by the first. Only the NEXUS_FilePlay handle outlives open(), and it stays with this object
 * until close().
 */
#include "playerinputfilenexus.h"

#include "video/mediaitem.h"

#include <basekit/logger.h>

#include <QFile>
#include <QFileInfo>

#include <memory>
#include <utility>

namespace velmo {

PlayerInputFileNexus::PlayerInputFileNexus() : PlayerInputNexus(Kind::File)
{
    logInfo() << "Player Input: File Nexus";
}

PlayerInputFileNexus::~PlayerInputFileNexus()
{
    PlayerInputFileNexus::close();
}

MediaOpenResult::OpenResult PlayerInputFileNexus::open(MediaItem &item)
{
    const QUrl url = item.url();
    if (url.isEmpty())
        return MediaOpenResult::OpenInvalidUrl;
    // A plain path has no "file" scheme, so isLocalFile() is false for it and decodedText()
    // restores its characters: "/a%20b.ts" becomes "/a b.ts".
    const QString name = url.isLocalFile() ? url.toLocalFile() : decodedText(url);
    logInfo() << "probe: filename (url)" << name;
    // A pipe or a device could hold the player's thread for ever.
    if (!QFileInfo(name).isFile()) {
        logError() << "fopen failed on" << name << "(not a regular file)";
        return MediaOpenResult::OpenNoMedia;
    }

    // Must stay alive as long as path is used, which points into it.
    const QByteArray encodedName = QFile::encodeName(name);
    const char *path = encodedName.constData();
    if (const auto result = probe(path, item); result != MediaOpenResult::OpenSuccess)
        return result;

    // For these three containers the file serves as its own index, so its path is passed twice;
    // other types get none.
    const bool ownIndex = m_transportType == NEXUS_TransportType_eMkv ||
                          m_transportType == NEXUS_TransportType_eMp4 ||
                          m_transportType == NEXUS_TransportType_eAvi;
    m_file = NEXUS_FilePlay_OpenPosix(path, ownIndex ? path : nullptr);
    if (!m_file) {
        logError() << "NEXUS_FilePlay_OpenPosix failed opening" << path;
        return MediaOpenResult::OpenNoMedia;
    }
    return MediaOpenResult::OpenSuccess;
}

MediaOpenResult::OpenResult PlayerInputFileNexus::probe(const char *path, MediaItem &item)
{
    const std::unique_ptr<FILE, int (*)(FILE *)> file(fopen64(path, "rbe"), fclose);
    if (!file) {
        logError() << "fopen failed on" << path;
        return MediaOpenResult::OpenNoMedia;
    }
    // Declared after file, so it is destroyed first: the reader is detached while the FILE is
    // still open.
    const std::unique_ptr<bfile_io_read, void (*)(bfile_io_read *)> reader(
        bfile_stdio_read_attach(file.get()), bfile_stdio_read_detach);
    if (!reader) {
        logInfo() << "bfile_stdio_read_attach failed";
        return MediaOpenResult::OpenNoMedia;
    }

    bmedia_probe_config config;
    bmedia_probe_default_cfg(&config);
    config.file_name = path;
    config.probe_es = true;
    if (!probeBMedia(reader.get(), config, item)) {
        logError() << "probeBmedia failed";
        return MediaOpenResult::OpenFailed;
    }
    return MediaOpenResult::OpenSuccess;
}

void PlayerInputFileNexus::close()
{
    // The exchange empties the member, so the destructor's call after an explicit close() does
    // nothing.
    if (m_file)
        NEXUS_FilePlay_Close(std::exchange(m_file, nullptr));
}

} // namespace velmo

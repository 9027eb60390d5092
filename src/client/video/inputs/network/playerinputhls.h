#pragma once

#include "video/inputs/playerinputnexus.h"

#include <streamcatch/hlsreader.h>

namespace velmo {

/// An HLS stream, or a local file whose first line names one. The playback reads and moves it on its own
/// thread: it calls seek() when it has dropped what it held.
class PlayerInputhls : public PlayerInputNexus {
public:
    PlayerInputhls();

    MediaOpenResult::OpenResult open(MediaItem &item) override;
    void stop(bool) override;
    void close() override { stop(false); }
    bool seek(qint64 position) override;
    bool seekChapter(const QString &chapterStartTime) override;
    /// Never waits: BFILE_ERROR_NO_DATA while nothing is there.
    int read(void *buffer, int size) override;
    bool iseof() override { return m_hlsFile.isEOF(); }
    MediaError::Cause failureCause() override;
    qint64 duration() const override;
    std::optional<qint64> newestPosition() const override;
    NEXUS_FilePlay *getInputHandle() override { return &m_record; }
    int getBufferingSize() override { return m_hlsFile.getAvailableRead(); }

private:
    /// What the playback is given, with the way back to the input.
    struct Record : NEXUS_FilePlay, bfile_io_read {
        explicit Record(PlayerInputhls &input);
        PlayerInputhls &input;
    };

    bool probe(MediaItem &item);

    HlsFile m_hlsFile;
    HlsReader m_reader{m_hlsFile};
    Record m_record{*this};
};

} // namespace velmo

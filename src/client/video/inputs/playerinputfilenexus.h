#pragma once

#include "playerinputnexus.h"

namespace velmo {

/// A file on local storage, named by a plain path or a "file" URL. The playback reads it by itself.
class PlayerInputFileNexus : public PlayerInputNexus {
public:
    PlayerInputFileNexus();
    ~PlayerInputFileNexus() override;

    MediaOpenResult::OpenResult open(MediaItem &item) override;
    void stop(bool) override {}
    void close() override;
    NEXUS_FilePlay *getInputHandle() override { return m_file; }
    bool isSeekable() const override { return true; }

private:
    MediaOpenResult::OpenResult probe(const char *path, MediaItem &item);

    NEXUS_FilePlayHandle m_file = nullptr;
};

} // namespace velmo

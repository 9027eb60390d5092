#pragma once

/// What a playback reads: a file, or any reader that the caller puts into a record of its own.

#include <bmedia/bfile.h>

#include <cstdint>

struct NEXUS_FilePlay {
    /// A reader without bounds, or with an end at 2^62, is a stream: it is never asked to seek.
    bfile_io_read *data = nullptr;
    bfile_io_read *index = nullptr;
    void (*close)(NEXUS_FilePlay *file) = nullptr;
    /// Set by a playback, which knows the file again by it.
    uint64_t serial = 0;
};
using NEXUS_FilePlayHandle = NEXUS_FilePlay *;

/// The index's name may be null: a PC finds the index in the data.
NEXUS_FilePlayHandle NEXUS_FilePlay_OpenPosix(const char *dataName, const char *indexName);
/// Stop the playback that reads it first.
void NEXUS_FilePlay_Close(NEXUS_FilePlayHandle file);

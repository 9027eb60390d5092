#pragma once

/// What a playback reads: a file, or any reader that the caller puts into a record of its own.

#include <bmedia/bfile.h>

#include <cstdint>

struct NEXUS_FilePlay {
    /// A reader without bounds, or with an end at 2^62, is a stream: it is never asked to seek.
    bfile_io_read *data = nullptr;
    bfile_io_read *index = nullptr;
    void (*close)(NEXUS_FilePlay *file) = nullptr;
    /// For a stream that can be moved by time: makes `data` go on at that millisecond or shortly before, and
    /// answers where. A playback calls it on the thread that reads, so no old byte can follow a seek.
    uint32_t (*seekTime)(NEXUS_FilePlay *file, uint32_t position) = nullptr;
    /// Set by a playback, which knows the file again by it.
    uint64_t serial = 0;
};
using NEXUS_FilePlayHandle = NEXUS_FilePlay *;

/// The index's name may be null: a PC finds the index in the data.
NEXUS_FilePlayHandle NEXUS_FilePlay_OpenPosix(const char *dataName, const char *indexName);
/// Stop the playback that reads it first.
void NEXUS_FilePlay_Close(NEXUS_FilePlayHandle file);

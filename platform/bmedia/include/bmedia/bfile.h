#pragma once

/// Readers: how the probe and a playback get at bytes. A reader's owner puts this record at the start
/// of one of its own.

#include <sys/types.h>

#include <cstdio>

/// What a read answers when it has nothing now, and wants to be asked again.
constexpr ssize_t BFILE_ERROR_NO_DATA = -35;

constexpr int bio_default_priority = 0;

struct bfile_io_read {
    /// The number of bytes read, 0 at the end, BFILE_ERROR_NO_DATA, or another negative number on failure.
    ssize_t (*read)(bfile_io_read *self, void *buffer, size_t length) = nullptr;
    /// As lseek.
    off_t (*seek)(bfile_io_read *self, off_t offset, int whence) = nullptr;
    /// The first offset and the one behind the last; answers 0 on success. Without an end, or with one
    /// at 2^62, the reader is a stream, which is read from where it stands and never asked to seek.
    int (*bounds)(bfile_io_read *self, off_t *first, off_t *last) = nullptr;
    int priority = bio_default_priority;
};

/// A reader of an open file, which stays the caller's.
bfile_io_read *bfile_stdio_read_attach(FILE *file);
/// Does not touch the file, which may be closed by now.
void bfile_stdio_read_detach(bfile_io_read *reader);

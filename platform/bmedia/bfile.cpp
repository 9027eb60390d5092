/*
 * Wraps a stdio file in the reader interface: each callback finds its FILE in the StdioReader
 * around the bfile_io_read that it is passed.
 */
#include <bmedia/bfile.h>

#include <sys/stat.h>

namespace {

struct StdioReader : bfile_io_read {
    FILE *file = nullptr;
};

FILE *fileOf(bfile_io_read *reader)
{
    return static_cast<StdioReader *>(reader)->file;
}

ssize_t readFile(bfile_io_read *self, void *buffer, size_t length)
{
    // Forgets an earlier end or error, so that ferror below speaks of this read alone.
    clearerr(fileOf(self));
    const size_t count = fread(buffer, 1, length, fileOf(self));
    // Bytes that came before an error are still returned.
    return count == 0 && ferror(fileOf(self)) ? -1 : ssize_t(count);
}

off_t seekFile(bfile_io_read *self, off_t offset, int whence)
{
    return fseeko(fileOf(self), offset, whence) == 0 ? ftello(fileOf(self)) : -1;
}

int boundsOfFile(bfile_io_read *self, off_t *first, off_t *last)
{
    struct stat status;
    if (fstat(fileno(fileOf(self)), &status) != 0)
        return -1;
    *first = 0;
    *last = status.st_size;
    return 0;
}

} // namespace

bfile_io_read *bfile_stdio_read_attach(FILE *file)
{
    return file ? new StdioReader{{readFile, seekFile, boundsOfFile}, file} : nullptr;
}

void bfile_stdio_read_detach(bfile_io_read *reader)
{
    // The FILE stays open and remains the caller's to close.
    delete static_cast<StdioReader *>(reader);
}

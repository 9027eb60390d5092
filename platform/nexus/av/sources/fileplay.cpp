#include <nexus/fileplay.h>

NEXUS_FilePlayHandle NEXUS_FilePlay_OpenPosix(const char *dataName, const char *indexName)
{
    struct PosixFile : NEXUS_FilePlay {
        FILE *file = nullptr;
    };

    FILE *file = dataName ? fopen(dataName, "rbe") : nullptr;
    if (!file)
        return nullptr;
    const auto close = [](NEXUS_FilePlay *record) {
        const auto *self = static_cast<PosixFile *>(record);
        bfile_stdio_read_detach(self->data);
        fclose(self->file);
        delete self;
    };
    bfile_io_read *reader = bfile_stdio_read_attach(file);
    return new PosixFile{{reader, indexName ? reader : nullptr, close}, file};
}

void NEXUS_FilePlay_Close(NEXUS_FilePlayHandle file)
{
    if (file && file->close)
        file->close(file);
}

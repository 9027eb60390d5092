// What a stick, a server or a phone gives out as a film or a song.

#include <bmedia/probe.h>

#include <algorithm>
#include <cstring>

namespace {

// The reader comes first, and the callbacks cast it back to the whole. The bytes still belong to
// the fuzzer.
struct Film : bfile_io_read {
    const uint8_t *data;
    off_t size;
    off_t at = 0;
};

ssize_t readFilm(bfile_io_read *reader, void *buffer, size_t length)
{
    auto &film = *static_cast<Film *>(reader);
    // A seek may go past the end, so what is left is held at 0 or more. With 10 bytes and `at` at
    // 8, a request for 4 gets 2.
    const size_t count = std::min(length, size_t(std::max<off_t>(film.size - film.at, 0)));
    std::memcpy(buffer, film.data + film.at, count);
    film.at += off_t(count);
    return ssize_t(count);
}

off_t seekFilm(bfile_io_read *reader, off_t offset, int whence)
{
    auto &film = *static_cast<Film *>(reader);
    const off_t from = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? film.at : film.size;
    // A target before the start is refused and leaves `at` alone. From the end of 10 bytes, -3
    // leads to 7 and -11 gives -1.
    return offset < -from ? -1 : film.at = from + offset;
}

int boundsOfFilm(bfile_io_read *reader, off_t *first, off_t *last)
{
    *first = 0;
    *last = static_cast<Film *>(reader)->size;
    return 0;
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    Film film{{readFilm, seekFilm, boundsOfFilm}, data, off_t(size)};
    const bmedia_probe_t probe = bmedia_probe_create();
    bmedia_probe_config config;
    bmedia_probe_default_cfg(&config);
    // Without a stream there is nothing to print or free. One that was found has to be given back
    // before its probe is destroyed.
    if (const bmedia_probe_stream *stream = bmedia_probe_parse(probe, &film, &config)) {
        char line[200];
        bmedia_stream_to_string(stream, line, sizeof line);
        bmedia_probe_stream_free(probe, stream);
    }
    bmedia_probe_destroy(probe);
    return 0;
}

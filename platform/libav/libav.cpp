/*
 * Finds libav functions by name in two libraries, which the first call opens and which then stay
 * open.
 */
#include "libav.h"

#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>

namespace velmo {

void *findLibavFunction(const char *name)
{
    // The first brings libavcodec, libavutil and libswresample.
    static void *const libraries[] = {
        dlopen("libavformat.so." AV_STRINGIFY(LIBAVFORMAT_VERSION_MAJOR), RTLD_LAZY),
        dlopen("libswscale.so." AV_STRINGIFY(LIBSWSCALE_VERSION_MAJOR), RTLD_LAZY),
    };
    // A library that couldn't be opened is null and is passed over, so the other may still have
    // the name.
    for (void *library : libraries) {
        if (void *function = library ? dlsym(library, name) : nullptr)
            return function;
    }
    std::fprintf(stderr, "libav: %s\n", dlerror());
    std::abort();
}

} // namespace velmo

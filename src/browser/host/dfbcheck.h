#pragma once

#include <directfb.h>

#include <cstdio>

/// Makes a DirectFB call whose failure ends the process with a report that quotes it.
#define DFBCHECK(...)                                                                                        \
    do {                                                                                                     \
        if (const DFBResult dfbError = (__VA_ARGS__); dfbError != DFB_OK) {                                  \
            std::fprintf(stderr, "%s <%d>:\n\t", __FILE__, __LINE__);                                        \
            DirectFBErrorFatal(#__VA_ARGS__, dfbError);                                                      \
        }                                                                                                    \
    } while (false)

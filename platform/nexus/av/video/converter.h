#pragma once

#include "pipeline/libav.h"

#include <tuple>

struct SwsContext;

namespace velmo::nexus {

/// Changes the pixel format of pictures, but not their size, with libswscale.
class Converter {
public:
    Converter() = default;
    Converter(const Converter &) = delete;
    ~Converter();

    /// Goes by the source's format, size, colour space and range. A YUV target gets the same space and range.
    bool convert(const AVFrame &source, AVPixelFormat format, uint8_t *const planes[], const int pitches[]);

private:
    SwsContext *m_context = nullptr;
    /// What the context was made for.
    std::tuple<int, int, int, int, int, bool> m_job;
};

} // namespace velmo::nexus

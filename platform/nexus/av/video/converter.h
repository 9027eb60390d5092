#pragma once

#include "pipeline/libav.h"

#include <tuple>

struct SwsContext;

namespace velmo::nexus {

/// Brings pictures of any pixel format into YUV 4:2:0, with libswscale.
class Converter {
public:
    Converter() = default;
    Converter(const Converter &) = delete;
    ~Converter();

    /// The target has the source's size, and gets its colour space and range.
    bool convert(const AVFrame &source, const AVFrame &target);

private:
    SwsContext *m_context = nullptr;
    /// What the context was made for.
    std::tuple<int, int, int, int, bool> m_job;
};

} // namespace velmo::nexus

/*
 * Converts a picture to planar YUV 4:2:0 at the same size, reusing the scaler context until the
 * format, size or colours of the source change.
 */
#include "video/converter.h"

namespace velmo::nexus {

Converter::~Converter()
{
    sws_freeContext(m_context);
}

bool Converter::convert(const AVFrame &source, const AVFrame &target)
{
    const bool isFullRange = source.color_range == AVCOL_RANGE_JPEG;
    const decltype(m_job) job{source.format, source.width, source.height, source.colorspace, isFullRange};
    // The job is stored even if no context can be made, so the same kind of picture then fails
    // without another attempt.
    if (std::exchange(m_job, job) != job) {
        sws_freeContext(m_context);
        m_context =
            sws_getContext(source.width, source.height, AVPixelFormat(source.format), source.width,
                           source.height, AV_PIX_FMT_YUV420P, SWS_BILINEAR, nullptr, nullptr, nullptr);
        // This is 1.0 in 16.16 fixed point, for contrast and saturation.
        constexpr int unchanged = 1 << 16;
        const int *matrix = sws_getCoefficients(source.colorspace);
        if (m_context)
            sws_setColorspaceDetails(m_context, matrix, isFullRange, matrix, isFullRange, 0, unchanged,
                                     unchanged);
    }
    return m_context && sws_scale(m_context, source.data, source.linesize, 0, source.height, target.data,
                                  target.linesize) > 0;
}

} // namespace velmo::nexus

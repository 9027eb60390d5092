#pragma once

#include "avhost/protocol.h"
#include "video/converter.h"
#include "video/picture.h"

namespace velmo::nexus {

/// Draws pictures as the video plane takes them: deinterlaced, clipped, scaled and in RGB. Used by one
/// thread, without the pipeline's mutex.
class Painter {
public:
    /// Into a buffer of AddPictureBuffer::size. Answers pitch and area; the area is empty when nothing is
    /// seen.
    ShowPicture paint(const Picture &picture, const VideoWindowLayout &layout, void *buffer);

private:
    AvFrame m_whole;
    AvFrame m_scaled;
    Converter m_converter;
};

} // namespace velmo::nexus

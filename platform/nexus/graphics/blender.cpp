/*
 * Draws the damaged rectangles of a frame by laying video, background colour and planes over
 * black. The rectangles are cut into slices, each within one band of the ink map, and a shared
 * counter hands every slice to one thread, be it the caller's or one of the crew's. Each run of
 * the job makes its own painter, so that no pixman image is shared between threads, and finishes a
 * slice with all its layers before it takes the next.
 */
#include "graphics/blender.h"

#include <atomic>

namespace velmo::nexus {

namespace {

/// Below this, waking the helpers costs more than they save.
constexpr int pixelsWorthSharing = 200'000;

PixmanImage solid(uint32_t argb)
{
    const unsigned alpha = argb >> 24;
    // Premultiplies and widens to pixman's 16 bits: 0xFF at alpha 0x80 gives 255 * 128 * 257 / 255
    // = 0x8080, the same as the alpha itself.
    const auto channel = [&](int shift) { return uint16_t((argb >> shift & 0xFF) * alpha * 257 / 255); };
    const pixman_color_t colour = {channel(16), channel(8), channel(0), uint16_t(alpha * 257)};
    return PixmanImage(pixman_image_create_solid_fill(&colour));
}

/// One thread's tools for a frame.
class Painter {
public:
    Painter(const Layers &layers, const Pixels &frame)
        : m_layers(layers),
          m_frame(frame),
          m_target(wrap(frame)),
          m_background(layers.background >> 24 ? solid(layers.background) : nullptr)
    {
        for (Plane *plane : layers.planes)
            m_planes.push_back(wrap(plane->pixels()));
    }

    void paint(const Rect &slice) const
    {
        paintVideo(slice);
        if (m_background)
            layOver(m_background, slice);
        for (size_t i = 0; i < m_planes.size(); ++i)
            layOver(m_planes[i], m_layers.planes[i]->ink().trim(slice));
    }

private:
    void paintVideo(const Rect &slice) const
    {
        const VideoPicture *video = m_layers.video;
        const Rect covered = video ? slice & video->area : Rect();
        // A slice that the video covers whole skips the black, since its samples are painted there
        // next.
        if (covered != slice)
            m_frame.part(slice).fill(0);
        if (covered.isEmpty())
            return;
        video->samples.paint(covered.x - video->area.x, covered.y - video->area.y, m_frame.part(covered));
    }

    void layOver(const PixmanImage &source, const Rect &rect) const
    {
        if (!rect.isEmpty())
            pixman_image_composite32(PIXMAN_OP_OVER, source.get(), nullptr, m_target.get(), rect.x, rect.y, 0,
                                     0, rect.x, rect.y, rect.width, rect.height);
    }

    const Layers &m_layers;
    Pixels m_frame;
    PixmanImage m_target;
    PixmanImage m_background;
    std::vector<PixmanImage> m_planes;
};

} // namespace

Blender::Blender() : m_crew(std::min(std::thread::hardware_concurrency() / 2, 3U)) {}

void Blender::blend(const Layers &layers, const Pixels &frame, const std::vector<Rect> &rects)
{
    constexpr int band = InkMap::bandHeight;
    std::vector<Rect> slices;
    int pixels = 0;
    for (const Rect &rect : rects) {
        pixels += rect.width * rect.height;
        // Rows 20 to 49 become slices that start at 20, 32 and 48: the start is rounded down to a
        // band, then clipped to the rectangle. InkMap::trim() reads the bits of one band, so a
        // slice must not reach into a second.
        for (int y = rect.y / band * band; y < rect.bottom(); y += band)
            slices.push_back(rect & Rect{rect.x, y, rect.width, band});
    }

    std::atomic<size_t> next = 0;
    const auto job = [&] {
        const Painter painter(layers, frame);
        for (size_t i = next++; i < slices.size(); i = next++)
            painter.paint(slices[i]);
    };
    if (pixels < pixelsWorthSharing)
        job();
    else
        m_crew.run(job);
}

} // namespace velmo::nexus

/*
 * Keeps a stack of layers and a list of the areas where the picture is out of date. Changes to the
 * stack and calls of invalidate() add to that list; the first entry wakes the loop, and present()
 * takes the whole list, paints each area from the bottom layer up and passes the areas to the
 * flush callback. The layers stay their owners', who must remove() them before they go.
 */
#include "screen/screen.h"

#include "base/files.h"
#include "base/glib.h"
#include "engine/sliceloop.h"

#include <directfb.h>
#include <pixman.h>

#include <utility>

namespace velmo::web {

namespace {

/// In the order of GOGI_PixelFormat.
constexpr pixman_format_code_t formats[] = {PIXMAN_a8r8g8b8, PIXMAN_a8b8g8r8, PIXMAN_r8g8b8a8,
                                            PIXMAN_a4r4g4b4, PIXMAN_a4b4g4r4, PIXMAN_b5g6r5,
                                            PIXMAN_r5g6b5};
// Beyond this, invalidate() merges new areas into the last one.
constexpr size_t maxAreas = 32;

using Image = Owned<pixman_image_t, pixman_image_unref>;

/// The part of the area that the layer has a picture for.
Rect partOf(const Layer &layer, const Rect &area)
{
    // The frame can differ in size from the layer, as after a resize: a 640x360 picture in a
    // 1280x720 layer fills only its top left quarter.
    const Rect picture = {layer.rect.x, layer.rect.y, layer.frame.width(), layer.frame.height()};
    return layer.shown ? intersection(intersection(area, layer.rect), picture) : Rect();
}

bool covers(const Layer &layer, const Rect &area)
{
    // The part lies within the area, so equal sizes mean that they are the same.
    const Rect part = partOf(layer, area);
    return !layer.transparent && part.width == area.width && part.height == area.height;
}

void draw(pixman_image_t *target, const Layer &layer, const Rect &area)
{
    const Frame &frame = layer.frame;
    const Rect part = partOf(layer, area);
    if (isEmpty(part))
        return;
    const Image source(pixman_image_create_bits(PIXMAN_a8r8g8b8, frame.width(), frame.height(),
                                                const_cast<uint32_t *>(frame.pixels()), frame.width() * 4));
    // A film's hole in an opaque window goes through all that lies below.
    pixman_image_composite32(layer.transparent ? PIXMAN_OP_OVER : PIXMAN_OP_SRC, source.get(), nullptr,
                             target, part.x - layer.rect.x, part.y - layer.rect.y, 0, 0, part.x, part.y,
                             part.width, part.height);
}

} // namespace

bool Screen::knowsFormat(int format)
{
    // The constructor doesn't check this, though paint() takes the format as an index into
    // `formats`.
    return format >= GOGI_BGRA32 && format <= GOGI_BGR16;
}

Screen::Screen(int width, int height, int format, _IDirectFBSurface *backBuffer, void *callbackData)
    : m_rect{0, 0, width, height}, m_format(format), m_backBuffer(backBuffer), m_callbackData(callbackData)
{
}

void Screen::raise(const Layer *layer)
{
    // Keeps the layer from being listed twice, and invalidates its place even if it wasn't listed
    // yet.
    remove(layer);
    m_layers.push_back(layer);
}

void Screen::remove(const Layer *layer)
{
    m_layers.erase(std::remove(m_layers.begin(), m_layers.end(), layer), m_layers.end());
    invalidate(layer->rect);
}

const Layer *Screen::layerAt(int x, int y) const
{
    const auto found = std::find_if(m_layers.rbegin(), m_layers.rend(), [&](const Layer *layer) {
        return layer->shown && contains(layer->rect, x, y);
    });
    return found == m_layers.rend() ? nullptr : *found;
}

void Screen::invalidate(const Rect &area)
{
    const Rect visible = intersection(area, m_rect);
    if (isEmpty(visible))
        return;
    if (m_invalid.empty())
        SliceLoop::wake();
    // The 33rd area widens the 32nd to the bounds of both, which may paint too much but leaves
    // nothing out.
    if (m_invalid.size() < maxAreas)
        m_invalid.push_back(visible);
    else
        m_invalid.back() = bounds(m_invalid.back(), visible);
}

void Screen::present()
{
    // The list is emptied first, so what the flush callback invalidates is kept for the next call
    // and wakes the loop again.
    const std::vector<Rect> areas = std::exchange(m_invalid, {});
    if (!areas.empty() && paint(areas) && m_flush)
        m_flush(areas.data(), int(areas.size()), m_callbackData);
}

bool Screen::paint(const std::vector<Rect> &areas)
{
    void *pixels = nullptr;
    int pitch = 0;
    if (m_backBuffer->Lock(m_backBuffer, DFBSurfaceLockFlags(DSLF_READ | DSLF_WRITE), &pixels, &pitch) !=
        DFB_OK) {
        logLine("Can't lock the back buffer");
        return false;
    }
    // The host may have forced a format with larger pixels than its buffer has.
    const pixman_format_code_t format = formats[m_format - GOGI_BGRA32];
    // With a pitch of 2560 bytes and 32 bits per pixel, 2560 * 8 / 32 = 640 pixels fit in a row,
    // even if the screen is 1280 wide.
    const int width = std::min(m_rect.width, pitch * 8 / int(PIXMAN_FORMAT_BPP(format)));
    if (const Image target{
            pixman_image_create_bits(format, width, m_rect.height, static_cast<uint32_t *>(pixels), pitch)}) {
        for (const Rect &area : areas) {
            // Where the bottom layer isn't opaque or leaves a gap, the last picture would
            // otherwise show through. An opaque one overwrites the whole area anyway.
            if (m_layers.empty() || !covers(*m_layers.front(), area))
                pixman_image_composite32(PIXMAN_OP_CLEAR, target.get(), nullptr, target.get(), 0, 0, 0, 0,
                                         area.x, area.y, area.width, area.height);
            for (const Layer *layer : m_layers)
                draw(target.get(), *layer, area);
        }
    }
    m_backBuffer->Unlock(m_backBuffer);
    return true;
}

} // namespace velmo::web

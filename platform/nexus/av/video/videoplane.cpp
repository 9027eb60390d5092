#include "video/videoplane.h"

namespace velmo::nexus {

namespace {

std::shared_ptr<SharedMemory> createBuffer()
{
    return SharedMemory::create("nexus picture", AddPictureBuffer::size);
}

} // namespace

bool VideoPlane::acquire(unsigned index, std::condition_variable &changed)
{
    Link::Handlers handlers;
    handlers.notice = [this, &changed](const Message &notice) {
        const Lock lock = lockPipeline();
        const bool wasStuck = !canDraw();
        hear(notice);
        if (wasStuck || notice.tag() == VideoWindowLayout::tag)
            changed.notify_all();
    };
    handlers.lost = [this, &changed] {
        const Lock lock = lockPipeline();
        forgetBoard();
        changed.notify_all();
    };
    return m_link.open(videoDecoderService, index, std::move(handlers));
}

void VideoPlane::hear(const Message &notice)
{
    if (const auto layout = notice.as<VideoWindowLayout>()) {
        m_layout = *layout;
        ++m_layoutNumber;
    } else if (const auto free = notice.as<PictureBufferFree>(); free && free->buffer < m_buffers.size()) {
        m_buffers[free->buffer].lent = false;
    }
}

/// The film goes on unseen, until the next board tells its layout.
void VideoPlane::forgetBoard()
{
    for (Buffer &buffer : m_buffers)
        buffer.knownToBoard = buffer.lent = false;
    m_layout = {};
    ++m_layoutNumber;
}

void VideoPlane::prepare(Lock &lock)
{
    const Unlocked unlocked(lock);
    m_buffers[0].memory = createBuffer();
}

bool VideoPlane::canDraw() const
{
    return std::any_of(m_buffers.begin(), m_buffers.end(), [](const Buffer &buffer) { return !buffer.lent; });
}

ShowPicture VideoPlane::draw(const Picture &picture, Lock &lock)
{
    const auto buffer =
        std::find_if(m_buffers.begin(), m_buffers.end(), [](const Buffer &each) { return !each.lent; });
    const VideoWindowLayout layout = m_layout;

    const Unlocked unlocked(lock);
    if (!buffer->memory && !(buffer->memory = createBuffer()))
        return {};
    ShowPicture drawn = m_painter.paint(picture, layout, buffer->memory->data());
    drawn.buffer = unsigned(buffer - m_buffers.begin());
    return drawn;
}

void VideoPlane::show(const ShowPicture &drawn)
{
    if (drawn.area.isEmpty()) {
        m_isClear = m_isClear || m_link.send(drawn);
        return;
    }
    Buffer &buffer = m_buffers[drawn.buffer];
    if (!buffer.knownToBoard)
        buffer.knownToBoard =
            m_link.send(Message(AddPictureBuffer{drawn.buffer}, buffer.memory->descriptor()));
    buffer.lent = m_link.send(drawn);
    m_isClear = false;
}

} // namespace velmo::nexus

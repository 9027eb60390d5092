/*
 * Runs the thread that composes the display. Callers change the scene, the planes or the waiting
 * video under one mutex, record the damage and wake the thread, which blends the damaged parts
 * into the frame and then sends news to the holders. Its regular beat is the start of a frame,
 * when it also takes the next video picture; a frame without a composition so far may get one
 * early. Listeners and the viewer's callback run with the mutex held, so they must not call back
 * into the screen.
 */
#include "graphics/screen.h"

#include "board/registers.h"
#include "core/thread.h"

#include <utility>

namespace velmo::nexus {

namespace {

using Clock = std::chrono::steady_clock;
/// Frames are counted on the system's monotonic clock, so they neither drift nor restart with the board.
using Frames = std::chrono::duration<int64_t, std::ratio<1, 60>>;

constexpr size_t maxWaitingPictures = 2;

uint64_t currentFrame()
{
    return std::chrono::floor<Frames>(Clock::now().time_since_epoch()).count();
}

Clock::time_point startOf(uint64_t frame)
{
    // Rounding up makes this match currentFrame(): on a nanosecond clock frame 1 starts at
    // 16,666,667, while 16,666,666 would still count as frame 0.
    return Clock::time_point(std::chrono::ceil<Clock::duration>(Frames(frame)));
}

} // namespace

Screen::Screen(Observed<Registers> &registers)
{
    m_registers = registers.observe([this](const Registers &now) { setScene(Scene::from(now)); });
    m_thread = startThread("nexus screen", [this] { run(); });
}

Screen::~Screen()
{
    m_registers = nullptr;
    {
        const std::lock_guard lock(m_mutex);
        // Set under the lock, or the thread could miss the notification between its check and its
        // sleep, and join() would hang.
        m_ending = true;
    }
    m_wakeUp.notify_one();
    m_thread.join();
}

void Screen::showVideo(VideoPicture picture)
{
    VideoPicture dropped;
    const std::lock_guard lock(m_mutex);
    if (m_waitingVideo.size() == maxWaitingPictures) {
        dropped = std::move(m_waitingVideo.front());
        m_waitingVideo.pop_front();
        ++m_counts.droppedPictures;
    }
    m_waitingVideo.push_back(std::move(picture));
    m_wakeUp.notify_one();
}

void Screen::hideVideo()
{
    std::deque<VideoPicture> dropped;
    const std::lock_guard lock(m_mutex);
    dropped.swap(m_waitingVideo);
    // The area has to be read before the exchange below empties the picture.
    m_damage.add(m_video.area);
    dropped.push_back(std::exchange(m_video, {}));
    m_wakeUp.notify_one();
}

void Screen::countDroppedPicture()
{
    const std::lock_guard lock(m_mutex);
    ++m_counts.droppedPictures;
}

bool Screen::attach(unsigned id, Listener listener)
{
    const std::lock_guard lock(m_mutex);
    if (!m_scene.positions.count(id) || m_holders.count(id))
        return false;
    Holder &holder = m_holders[id];
    holder.listener = std::move(listener);
    place(id, holder);
    holder.listener({status()});
    return true;
}

void Screen::detach(unsigned id)
{
    // clear() takes the mutex itself, which is not recursive, and needs the holder still in place.
    clear(id);
    const std::lock_guard lock(m_mutex);
    m_holders.erase(id);
}

void Screen::setWishes(unsigned id, const Wishes &wishes)
{
    const std::lock_guard lock(m_mutex);
    Holder &holder = m_holders.at(id);
    holder.wishes = wishes;
    place(id, holder);
    m_wakeUp.notify_one();
}

void Screen::update(unsigned id, const Pixels &surface, const std::vector<Rect> &rects)
{
    const std::lock_guard lock(m_mutex);
    Holder &holder = m_holders.at(id);
    holder.plane.update(surface, rects, damageOf(id));
    // Holds for hidden planes and empty updates too: hasWork() sees the flag, and the next
    // announce() sends the news even if nothing was composed.
    holder.awaitsDisplay = holder.wishes.displayed;
    m_wakeUp.notify_one();
}

void Screen::clear(unsigned id)
{
    const std::lock_guard lock(m_mutex);
    m_holders.at(id).plane.clear(damageOf(id));
    m_wakeUp.notify_one();
}

void Screen::setViewer(std::function<void()> changed)
{
    const std::lock_guard lock(m_mutex);
    m_viewer = std::move(changed);
}

std::vector<Rect> Screen::copyChanges(Image &copy)
{
    const std::lock_guard lock(m_mutex);
    if (copy.area() != m_frame.area()) {
        copy = Image(m_frame.area().width, m_frame.area().height);
        // A new copy is blank, so it needs the whole frame, not just the latest changes.
        m_viewerDamage.add(m_frame.area());
    }
    std::vector<Rect> rects = m_viewerDamage.take(m_frame.area());
    for (const Rect &rect : rects)
        copy.pixels().part(rect).copyFrom(m_frame.pixels().part(rect));
    return rects;
}

Image Screen::snapshot()
{
    const std::lock_guard lock(m_mutex);
    return m_frame;
}

std::optional<uint32_t> Screen::pixel(int x, int y)
{
    const std::lock_guard lock(m_mutex);
    const Pixels pixels = m_frame.pixels();
    if (x >= pixels.width || y >= pixels.height)
        return std::nullopt;
    return *pixels.at(x, y) & 0xFFFFFF;
}

Screen::Report Screen::report() const
{
    const std::lock_guard lock(m_mutex);
    Report report = m_counts;
    report.video = m_video.area;
    for (const auto &[id, holder] : m_holders)
        report.surfaces[id] = holder.plane.surfaceArea();
    return report;
}

void Screen::setScene(Scene scene)
{
    const std::lock_guard lock(m_mutex);
    const Scene old = std::exchange(m_scene, std::move(scene));
    if (m_scene.display != old.display)
        m_frame = Image(m_scene.display.width, m_scene.display.height);
    if (!m_scene.looksLike(old))
        m_damage.add(m_scene.display);
    // Comes after the exchange, because place() and damageOf() read the new scene.
    for (auto &[id, holder] : m_holders) {
        place(id, holder);
        if (m_scene.display != old.display || m_scene.orientation != old.orientation)
            holder.listener({status()});
    }
    m_wakeUp.notify_one();
}

Region &Screen::damageOf(unsigned id)
{
    // Emptied at each call, so that it cannot grow. The damage of a hidden plane can be forgotten,
    // because showing the plane changes the stack, and setScene() then damages the whole display.
    m_hiddenDamage.take({});
    return std::count(m_scene.stack.begin(), m_scene.stack.end(), id) ? m_damage : m_hiddenDamage;
}

void Screen::place(unsigned id, Holder &holder)
{
    // A plane can be held while the scene no longer has it; it then keeps its last placement and
    // is not in the stack.
    if (const auto position = m_scene.positions.find(id); position != m_scene.positions.end())
        holder.plane.place(
            {m_scene.display, position->second, m_scene.orientation, holder.wishes.drawsOneEye},
            damageOf(id));
}

NEXUS_SurfaceClientStatus Screen::status() const
{
    return {unsigned(m_scene.display.width), unsigned(m_scene.display.height), m_scene.orientation,
            m_frameNumber};
}

bool Screen::hasWork()
{
    return !m_damage.isEmpty() || !m_waitingVideo.empty() ||
           std::any_of(m_holders.begin(), m_holders.end(), [](const auto &entry) {
               // A wish for frame starts keeps the thread going on every frame, damage or not.
               return entry.second.awaitsDisplay || entry.second.wishes.frameStarted;
           });
}

void Screen::run()
{
    for (;;) {
        VideoPicture replaced; // declared first, so that it is released without the lock
        std::unique_lock lock(m_mutex);
        m_wakeUp.wait(lock, [this] { return m_ending || hasWork(); });
        if (m_ending)
            return;

        const uint64_t frame = currentFrame();
        const Clock::time_point end = startOf(frame + 1);
        // A frame that began with nothing to do takes the first change at once: keys answer sooner.
        if (m_lastComposed != frame &&
            m_wakeUp.wait_until(lock, end, [this] { return !m_damage.isEmpty(); }) && Clock::now() < end) {
            // This early composition takes no video picture and announces no frame start; both
            // wait for the boundary.
            m_frameNumber = frame;
            compose();
            announce(false);
        }

        lock.unlock();
        std::this_thread::sleep_until(end);
        lock.lock();

        // Read again, because the sleep may overrun by more than a frame; the numbers then skip.
        m_frameNumber = currentFrame();
        replaced = advanceVideo();
        compose();
        announce(true);
    }
}

VideoPicture Screen::advanceVideo()
{
    if (m_waitingVideo.empty())
        return {};
    VideoPicture replaced = std::exchange(m_video, std::move(m_waitingVideo.front()));
    m_waitingVideo.pop_front();
    // The queue moves on while video is hidden, but then nothing on the display changes.
    if (m_scene.showsVideo) {
        m_damage.add(replaced.area);
        m_damage.add(m_video.area);
    }
    return replaced;
}

void Screen::compose()
{
    const std::vector<Rect> rects = m_damage.take(m_frame.area());
    // Leaves m_lastComposed alone, so a first change later in this frame may still be composed
    // early.
    if (rects.empty())
        return;

    Layers layers{m_scene.showsVideo ? &m_video : nullptr, m_scene.background, {}};
    for (const unsigned id : m_scene.stack) {
        const auto holder = m_holders.find(id);
        // A shown plane may have no holder, and an empty one has no pixels of the display's size
        // to lay over.
        if (holder != m_holders.end() && !holder->second.plane.surfaceArea().isEmpty())
            layers.planes.push_back(&holder->second.plane);
    }
    m_blender.blend(layers, m_frame.pixels(), rects);
    m_lastComposed = m_frameNumber;
    ++m_counts.compositions;

    if (m_viewer) {
        for (const Rect &rect : rects)
            m_viewerDamage.add(rect);
        m_viewer();
    }
}

void Screen::announce(bool atStartOfFrame)
{
    for (auto &[id, holder] : m_holders) {
        const bool frameStarted = atStartOfFrame && holder.wishes.frameStarted;
        // One message can carry both facts. The exchange resets the flag, so several updates
        // before a composition are answered once.
        if (holder.awaitsDisplay || frameStarted)
            holder.listener({status(), std::exchange(holder.awaitsDisplay, false), frameStarted});
    }
}

} // namespace velmo::nexus

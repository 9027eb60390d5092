#pragma once

#include "core/observed.h"
#include "graphics/blender.h"
#include "graphics/scene.h"

#include <nexus/surfaceclient.h>

#include <deque>
#include <optional>

namespace velmo::nexus {

/// The picture on the television. Its thread puts the planes together at most once a frame, only where
/// something changed, and sleeps while nothing does. Owned by the board; any thread may call it.
class Screen {
public:
    /// What the holder of a plane is told: when it attaches, when the display changes, and as it asked.
    struct News {
        NEXUS_SurfaceClientStatus status;
        bool displayed = false;
        bool frameStarted = false;
    };
    /// Runs under the screen's lock, so it only passes the news on.
    using Listener = std::function<void(const News &)>;

    struct Wishes {
        bool displayed = false;
        bool frameStarted = false;
        bool drawsOneEye = false;
    };

    struct Report {
        uint64_t compositions = 0;
        /// The pictures that came faster than frames and were never shown.
        uint64_t droppedPictures = 0;
        Rect video;
        /// The size of the surface of each plane that somebody holds.
        std::map<unsigned, Rect> surfaces;
    };

    explicit Screen(Observed<Registers> &registers);
    ~Screen();

    /// Each frame takes one picture. Two may wait, so that one that comes early displaces none.
    void showVideo(VideoPicture picture);
    void hideVideo();
    /// For one that was dropped before it came here.
    void countDroppedPicture();

    /// False when the host has not created the plane, or somebody holds it. The other calls need a held one.
    bool attach(unsigned id, Listener listener);
    void detach(unsigned id);
    void setWishes(unsigned id, const Wishes &wishes);
    void update(unsigned id, const Pixels &surface, const std::vector<Rect> &rects);
    void clear(unsigned id);

    /// For the one viewer: `changed` runs under the screen's lock when there is news for copyChanges().
    void setViewer(std::function<void()> changed);
    /// Brings the viewer's copy up to date, its size included, and tells where it changed.
    std::vector<Rect> copyChanges(Image &copy);

    Image snapshot();
    /// One pixel as 0xRRGGBB, without the copy; nothing to the right of the picture or below it.
    std::optional<uint32_t> pixel(int x, int y);
    Report report() const;

private:
    struct Holder {
        Plane plane;
        Listener listener;
        Wishes wishes;
        bool awaitsDisplay = false;
    };

    void setScene(Scene scene);
    Region &damageOf(unsigned id);
    void place(unsigned id, Holder &holder);
    NEXUS_SurfaceClientStatus status() const;
    bool hasWork();
    void run();
    VideoPicture advanceVideo();
    void compose();
    void announce(bool atStartOfFrame);

    mutable std::mutex m_mutex;
    std::condition_variable m_wakeUp;
    bool m_ending = false;

    Scene m_scene;
    std::map<unsigned, Holder> m_holders;
    VideoPicture m_video;
    std::deque<VideoPicture> m_waitingVideo;

    Blender m_blender;
    Image m_frame;
    Region m_damage;
    /// Takes the damage of planes that are not shown.
    Region m_hiddenDamage;
    uint64_t m_frameNumber = 0;
    uint64_t m_lastComposed = 0;
    Report m_counts;

    std::function<void()> m_viewer;
    Region m_viewerDamage;

    Subscription m_registers;
    std::thread m_thread;
};

} // namespace velmo::nexus

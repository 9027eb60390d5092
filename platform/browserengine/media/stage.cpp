/*
 * Shares one video backend, one HTTP session and the kept small files among all players, and
 * limits how many load or stay loaded. m_guests is ordered by last use, which decides who is
 * evicted first. open() adds a guest and starts it if there is room; play() clears the decoders
 * for it; tidyLater() evicts the surplus and starts those that wait. Evicting goes through the
 * owner's callback, which comes back to leave().
 */
#include "media/stage.h"

#include "base/files.h"

#include <dlfcn.h>

#include <algorithm>

namespace velmo::web {

namespace {

constexpr unsigned stallSeconds = 30;
/// How many load at once; those that are to play at once don't wait for the others.
constexpr int mostLoading = 6, mostWanted = 30;
/// A film that plays, and those that are loaded, hold theirs.
constexpr int mostConnections = 10;

/// What stays loaded: films and long sounds, which take some megabytes, and seconds of short ones, at 200 KB
/// each. What plays stays too, unless a page overdoes it.
constexpr int mostFilms = 2;
constexpr double mostSeconds = 200, mostPlaying = 1000;

} // namespace

Stage::Stage(std::string backendPath, const WebKit &webKit) : m_path(std::move(backendPath)), m_webKit(webKit)
{
}

Stage::~Stage()
{
    // Players call m_backend when they are destroyed, so they have to be gone by now.
    if (m_shutDown)
        m_shutDown();
}

bool Stage::canPlay(const std::string &type, const std::vector<const char *> &codecs)
{
    return load() && m_canPlayType(type.c_str(), int(codecs.size()), codecs.data()) == 0;
}

std::unique_ptr<Player> Stage::open(const std::string &url, bool isAudio, bool isWanted,
                                    Player::Listener listener, std::function<void()> evict)
{
    if (!load())
        return nullptr;
    auto download = std::make_unique<Download>(url, m_session.get(), m_webKit.cookies(), m_files);
    auto player = std::make_unique<Player>(m_backend, std::move(download), isAudio, std::move(listener));
    m_guests.push_back({player.get(), std::move(evict)});
    // Past its limit the player only waits in m_guests, until tidyLater() finds room.
    beginUnless(*player, isWanted ? mostWanted : mostLoading);
    return player;
}

bool Stage::play(Player &player)
{
    const auto isPlayer = [&](const Guest &guest) { return guest.player == &player; };
    // Moves the guest to the end, the place of the last used. The player must still be in the
    // list, or there is nothing to move.
    m_guests.splice(m_guests.end(), m_guests, std::find_if(m_guests.begin(), m_guests.end(), isPlayer));
    // Another player that has played counts as holding the decoders even when paused, and goes
    // before this one starts.
    if (!player.secondsInMemory())
        evictIf([&](const Player &other) { return &other != &player && other.hasDecoders(); });
    return player.play();
}

void Stage::leave(const Player &player)
{
    // The list holds plain pointers, so this has to happen before the player is destroyed.
    m_guests.remove_if([&](const Guest &guest) { return guest.player == &player; });
    tidyLater();
}

void Stage::tidyLater()
{
    m_tidying.after({}, [this] {
        int films = 0;
        double seconds = 0;
        evictIf([&](const Player &player) {
            if (!player.isReady() || player.hasDecoders())
                return false;
            if (!player.secondsInMemory())
                return ++films > mostFilms;
            // Each short sound counts one second more than it lasts. Resting sounds of 2 seconds
            // count 3 each, so 66 make 198 and the 67th from the end goes. Playing ones add to the
            // same sum, but have the higher limit.
            seconds += 1 + player.secondsInMemory();
            return seconds > (player.isPlaying() ? mostPlaying : mostSeconds);
        });
        // Comes after the evictions and goes from the front of the list, so the guests unused for
        // longest start first.
        for (const Guest &guest : m_guests)
            beginUnless(*guest.player, mostLoading);
    });
}

void Stage::beginUnless(Player &player, int tooMany)
{
    const auto isLoading = [](const Guest &guest) {
        return !guest.player->isWaiting() && !guest.player->isReady();
    };
    if (player.isWaiting() && std::count_if(m_guests.begin(), m_guests.end(), isLoading) < tooMany)
        player.begin();
}

/// Asks for the last first.
template <typename Predicate>
void Stage::evictIf(Predicate predicate)
{
    // Copied out first: evict() leads to leave(), which removes the guest and its function from
    // the list being walked.
    std::vector<std::function<void()>> evictions;
    for (auto guest = m_guests.rbegin(); guest != m_guests.rend(); ++guest) {
        if (predicate(*guest->player))
            evictions.push_back(guest->evict);
    }
    for (const auto &evict : evictions)
        evict();
}

bool Stage::load()
{
    // Loading is tried once. m_shutDown is set only after the backend was accepted, so it tells
    // later calls how that went.
    if (std::exchange(m_triedToLoad, true))
        return m_shutDown;

    // Opened through a link, a library would look for those that it needs beside the link.
    void *library = dlopen(realPath(m_path).c_str(), RTLD_NOW | RTLD_LOCAL);
    const auto find = [&](const char *name) { return library ? dlsym(library, name) : nullptr; };
    const auto initialize = reinterpret_cast<decltype(&VideoInitialize)>(find("VideoInitialize"));
    const auto shutDown = reinterpret_cast<decltype(&VideoShutdown)>(find("VideoShutdown"));
    m_canPlayType = reinterpret_cast<decltype(&VideoCanPlayType)>(find("VideoCanPlayType"));
    const VideoHost host = {sizeof host, VIDEO_INTERFACE_VERSION, Player::stateChanged};
    // Another version or size could mean another layout of the struct, so calls through it need
    // both to match.
    if (!initialize || !shutDown || !m_canPlayType || !find("VideoCanPlayUrl") ||
        initialize(&host, &m_backend) != 0 || m_backend.version != VIDEO_INTERFACE_VERSION ||
        m_backend.size != sizeof m_backend) {
        logLine("No video backend in " + m_path + ": " + orEmpty(dlerror()));
        return false;
    }
    m_shutDown = shutDown;
    m_session.reset(soup_session_new_with_options("user-agent", m_webKit.userAgent().c_str(), "timeout",
                                                  stallSeconds, "max-conns", mostConnections,
                                                  "max-conns-per-host", mostConnections, nullptr));
    // Offsets count the file's own bytes.
    soup_session_remove_feature_by_type(m_session.get(), SOUP_TYPE_CONTENT_DECODER);
    return true;
}

} // namespace velmo::web

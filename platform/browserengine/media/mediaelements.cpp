/*
 * Carries out what a page's media elements ask for, and tells the page what becomes of them.
 * serve() finds the player by the page's number and passes the verb on; players come from the
 * shared Stage, which can call back to evict one. State changes return through report() as
 * notifications. The window's film area follows the last placed player until that one closes.
 */
#include "media/mediaelements.h"

#include "base/files.h"
#include "window/window.h"

#include <cmath>

namespace velmo::web {

namespace {

/// Four edges in a page's pixels become the window's pixels that they touch.
Rect takeRect(Arguments &arguments, double zoom)
{
    const auto edge = [&](double (*round)(double)) {
        constexpr double limit = 1 << 14;
        const double value = arguments.number() * zoom;
        // Clamping lets NaN through, and converting that to int is undefined, as is a value beyond
        // its range.
        return std::isnan(value) ? 0 : int(round(std::clamp(value, -limit, limit)));
    };
    // Each call takes the next argument, so the order counts. At a zoom of 1.5, edges of 11 and 21
    // give 16.5 and 31.5, hence 16 and 32, a width of 16.
    const int left = edge(std::floor), top = edge(std::floor), right = edge(std::ceil),
              bottom = edge(std::ceil);
    return {left, top, right - left, bottom - top};
}

} // namespace

MediaElements::MediaElements(Stage &stage, Script script, std::function<Window *()> window, bool isLocal)
    : m_stage(stage), m_script(script), m_window(std::move(window)), m_isLocal(isLocal)
{
}

MediaElements::~MediaElements()
{
    // Through close(), so that the stage drops its pointer to each player before that is
    // destroyed.
    while (!m_players.empty())
        close(m_players.begin()->first);
}

Fields MediaElements::serve(const std::string &verb, Arguments &arguments)
{
    if (verb == "canPlay")
        return canPlay(arguments);
    const int number = arguments.integer();
    if (verb == "open")
        return open(number, arguments);
    const auto found = m_players.find(number);
    if (found == m_players.end())
        return {};

    Player &player = *found->second;
    if (verb == "play")
        return {m_stage.play(player)};
    if (verb == "pause")
        return {player.pause()};
    if (verb == "seek")
        return {player.seek(arguments.number())};
    if (verb == "position")
        return {player.position()};
    if (verb == "place")
        place(number, arguments);
    else if (verb == "close")
        close(number);
    return {};
}

/// A type and its codecs.
Fields MediaElements::canPlay(Arguments &arguments)
{
    constexpr size_t longest = 100, most = 16;
    const std::string type = shortened(arguments.text().c_str(), longest);
    std::vector<const char *> codecs;
    while (!arguments.atEnd()) {
        const std::string &codec = arguments.text();
        // Refused rather than cut short, since a shortened name could stand for another codec.
        if (codec.size() > longest || codecs.size() == most)
            return {false};
        codecs.push_back(codec.c_str());
    }
    return {m_stage.canPlay(type, codecs)};
}

/// The address, whether it is sound alone, and whether it is to play at once.
Fields MediaElements::open(int number, Arguments &arguments)
{
    const std::string &url = arguments.text();
    const bool isAudio = arguments.flag();
    const bool isWanted = arguments.flag();
    Window *window = m_window();
    if (!window || m_players.count(number) ||
        !(partsOf(url).isWeb() || partsOf(url).scheme == "data" ||
          (m_isLocal && window->gate().mayRead(url))))
        return {false};
    const auto evict = [this, number] {
        close(number);
        m_script.notify("media.evicted", {double(number)});
    };
    // The listener first runs from the main loop, when the player is in the map, as report()
    // needs.
    auto player = m_stage.open(
        url, isAudio, isWanted, [this, number](int state) { report(number, state); }, evict);
    if (player)
        m_players[number] = std::move(player);
    return {m_players.count(number) > 0};
}

/// The whole picture, and the element that it shows in.
void MediaElements::place(int number, Arguments &arguments)
{
    Window *window = m_window();
    if (!window)
        return;
    const Rect picture = takeRect(arguments, window->zoom());
    const Rect &own = window->viewport().layer().rect;
    // The clip is relative to the viewport; the player gets both moved by the layer's corner. With
    // the layer at y 80 and a picture from -40 to 320, a clip from 0 starts at 80 on the screen,
    // the picture at 40.
    const Rect clip = intersection(intersection(picture, takeRect(arguments, window->zoom())),
                                   {0, 0, own.width, own.height});
    window->viewport().setFilm(clip);
    m_placed = number;
    m_players[number]->place(moved(picture, own.x, own.y), moved(clip, own.x, own.y));
}

void MediaElements::report(int number, int state)
{
    // Only scheduled, since tidying may evict this very player while its listener is still
    // running.
    if (state == VIDEO_STATE_READY)
        m_stage.tidyLater();
    Player &player = *m_players[number];
    const Rect size = player.pictureSize();
    m_script.notify("media.state", {double(number), double(state), player.duration(), double(size.width),
                                    double(size.height), player.secondsInMemory() > 0});
}

void MediaElements::close(int number)
{
    // The node keeps the player alive, out of the map, until this returns, so leave() gets a valid
    // reference.
    const auto node = m_players.extract(number);
    if (!node)
        return;
    m_stage.leave(*node.mapped());
    if (Window *window = m_window(); window && m_placed == number)
        window->viewport().setFilm(std::nullopt);
}

} // namespace velmo::web

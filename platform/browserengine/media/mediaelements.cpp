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
        return std::isnan(value) ? 0 : int(round(std::clamp(value, -limit, limit)));
    };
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
    close();
}

Fields MediaElements::serve(const std::string &verb, Arguments &arguments)
{
    if (verb == "canPlay")
        return canPlay(arguments);
    const int number = arguments.integer();
    if (verb == "open")
        return open(number, arguments);
    if (!m_player || number != m_number)
        return {};

    if (verb == "play")
        return {m_player->play()};
    if (verb == "pause")
        return {m_player->pause()};
    if (verb == "seek")
        return {m_player->seek(arguments.number())};
    if (verb == "position")
        return {m_player->position()};
    if (verb == "place")
        place(arguments);
    else if (verb == "close")
        close();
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
        if (codec.size() > longest || codecs.size() == most)
            return {false};
        codecs.push_back(codec.c_str());
    }
    return {m_stage.canPlay(type, codecs)};
}

/// The address, whether it is sound alone, and whether to take the decoders from another element.
Fields MediaElements::open(int number, Arguments &arguments)
{
    const std::string &url = arguments.text();
    const bool isAudio = arguments.flag();
    const bool insists = arguments.flag();
    Window *window = m_window();
    if (!window || !(partsOf(url).isWeb() || partsOf(url).scheme == "data" ||
                     (m_isLocal && window->gate().mayRead(url))))
        return {std::string("refused")};
    if (m_stage.isTaken() && !insists)
        return {std::string("busy")};
    m_player = m_stage.take(*this, url, isAudio, [this](int state) { report(state); });
    m_number = number;
    return {std::string(m_player ? "opened" : "refused")};
}

/// The whole picture, and the element that it shows in.
void MediaElements::place(Arguments &arguments)
{
    Window *window = m_window();
    if (!window)
        return;
    const Rect picture = takeRect(arguments, window->zoom());
    const Rect &own = window->viewport().layer().rect;
    const Rect clip = intersection(intersection(picture, takeRect(arguments, window->zoom())),
                                   {0, 0, own.width, own.height});
    window->viewport().setFilm(clip);
    m_player->place(moved(picture, own.x, own.y), moved(clip, own.x, own.y));
}

void MediaElements::report(int state)
{
    const Rect size = m_player->pictureSize();
    m_script.notify("media.state", {double(m_number), double(state), m_player->duration(), double(size.width),
                                    double(size.height)});
}

void MediaElements::close()
{
    if (!m_player)
        return;
    m_player.reset();
    m_stage.leave(*this);
    if (Window *window = m_window())
        window->viewport().setFilm(std::nullopt);
}

void MediaElements::evict()
{
    close();
    m_script.notify("media.evicted", {double(m_number)});
}

} // namespace velmo::web

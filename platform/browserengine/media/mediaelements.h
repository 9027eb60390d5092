#pragma once

#include "bridge/link.h"
#include "media/stage.h"

namespace velmo::web {

class Window;

/// Serves the media elements of one document. The page's side numbers each loading of a source. Owned by the
/// document.
class MediaElements {
public:
    /// `window` answers null once the window is closed.
    MediaElements(Stage &stage, Script script, std::function<Window *()> window, bool isLocal);
    ~MediaElements();

    Fields serve(const std::string &verb, Arguments &arguments);

private:
    Fields canPlay(Arguments &arguments);
    Fields open(int number, Arguments &arguments);
    void place(int number, Arguments &arguments);
    void report(int number, int state);
    void close(int number);

    Stage &m_stage;
    const Script m_script;
    const std::function<Window *()> m_window;
    const bool m_isLocal;
    std::map<int, std::unique_ptr<Player>> m_players;
    /// The one whose film shows.
    int m_placed = 0;
};

} // namespace velmo::web

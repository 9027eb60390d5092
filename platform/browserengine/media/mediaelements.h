#pragma once

#include "bridge/link.h"
#include "media/stage.h"

namespace velmo::web {

class Window;

/// Serves the media elements of one document, of which one at most has a player. The page's side numbers
/// each loading of a source. Owned by the document.
class MediaElements final : private Stage::Holder {
public:
    /// `window` answers null once the window is closed.
    MediaElements(Stage &stage, Script script, std::function<Window *()> window, bool isLocal);
    ~MediaElements();

    Fields serve(const std::string &verb, Arguments &arguments);

private:
    Fields canPlay(Arguments &arguments);
    Fields open(int number, Arguments &arguments);
    void place(Arguments &arguments);
    void report(int state);
    void close();
    void evict() override;

    Stage &m_stage;
    const Script m_script;
    const std::function<Window *()> m_window;
    const bool m_isLocal;
    int m_number = 0;
    std::unique_ptr<Player> m_player;
};

} // namespace velmo::web

#pragma once

#include "bridge/bridge.h"
#include "bridge/filelender.h"
#include "engine/sliceloop.h"
#include "media/stage.h"
#include "plugins/plugin.h"
#include "window/window.h"

#include <list>

namespace velmo::web {

/// The running engine: owns the windows and all that they share. One in a process, on one thread.
class Engine final : private LinkOwner {
public:
    /// Null when it can't start. The screen must outlive it.
    static std::unique_ptr<Engine> start(Screen &screen, GOGI_NotificationCallback notify,
                                         const GOGI_FontFamilies &families,
                                         std::vector<std::string> fontFiles);
    /// Gives the pages a moment to unload.
    ~Engine();

    GOGI_Opera *handle() { return reinterpret_cast<GOGI_Opera *>(this); }
    /// A window's handle is its number, so a stale one never meets a newer window.
    static GOGI_OperaWindow *handleOf(int window)
    {
        return reinterpret_cast<GOGI_OperaWindow *>(intptr_t(window));
    }

    /// Answers the milliseconds until the next.
    int runSlice();
    int wakeupDescriptor() const { return m_loop.descriptor(); }

    Window &createWindow(void *hostData);
    void closeWindow(Window &window);
    /// Null when there is none.
    Window *window(int number);
    Window *window(GOGI_OperaWindow *handle);
    Window *windowAt(int x, int y);
    Window *focusedWindow() { return window(m_focused); }
    void focus(Window &window);

    void addProtocol(const std::string &scheme);
    bool finishRequest(GOGI_ProtocolRequest *request, int status);

    const Profile &profile() const { return m_profile; }
    WebKit &webKit() { return *m_webKit; }
    const std::vector<Plugin> &plugins() const { return m_plugins; }
    Stage &stage() { return m_stage; }

private:
    Engine(Screen &screen, GOGI_NotificationCallback notify, Profile profile, std::unique_ptr<WebKit> webKit);

    std::unique_ptr<DocumentServer> openDocument(int window, Script script, const std::string &origin,
                                                 bool isTop) override;
    bool mayRead(int window, const std::string &url) override;
    void networkProcessEnded() override { m_webKit->storage().dropHoardedCookies(); }
    bool notify(int window, GOGI_Event event, GogiOperaEventData data);
    void watchStorage();

    Screen &m_screen;
    const GOGI_NotificationCallback m_notify;
    SliceLoop m_loop;
    const Profile m_profile;
    const std::unique_ptr<WebKit> m_webKit;
    const std::vector<Plugin> m_plugins;
    Stage m_stage;
    std::vector<std::string> m_protocols;
    std::list<Window> m_windows;
    int m_lastWindow = 0;
    int m_focused = 0;
    Source m_storageCheck;
    FileLender m_lender;
    /// Last, since its documents use all the rest until they go.
    Bridge m_bridge;
};

} // namespace velmo::web

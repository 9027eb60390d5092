#include "media/stage.h"

#include "base/files.h"

#include <dlfcn.h>

namespace velmo::web {

namespace {

constexpr unsigned stallSeconds = 30;

} // namespace

Stage::Stage(std::string backendPath, const WebKit &webKit) : m_path(std::move(backendPath)), m_webKit(webKit)
{
}

Stage::~Stage()
{
    if (m_shutDown)
        m_shutDown();
}

bool Stage::canPlay(const std::string &type, const std::vector<const char *> &codecs)
{
    return load() && m_canPlayType(type.c_str(), int(codecs.size()), codecs.data()) == 0;
}

std::unique_ptr<Player> Stage::take(Holder &holder, const std::string &url, bool isAudio,
                                    Player::Listener listener)
{
    if (!load())
        return nullptr;
    if (m_holder)
        m_holder->evict();
    m_holder = &holder;
    auto download = std::make_unique<Download>(url, m_session.get(), m_webKit.cookies());
    return std::make_unique<Player>(m_backend, std::move(download), isAudio, std::move(listener));
}

void Stage::leave(const Holder &holder)
{
    if (m_holder == &holder)
        m_holder = nullptr;
}

bool Stage::load()
{
    if (std::exchange(m_triedToLoad, true))
        return m_shutDown;

    // Opened through a link, a library would look for those that it needs beside the link.
    void *library = dlopen(realPath(m_path).c_str(), RTLD_NOW | RTLD_LOCAL);
    const auto find = [&](const char *name) { return library ? dlsym(library, name) : nullptr; };
    const auto initialize = reinterpret_cast<decltype(&VideoInitialize)>(find("VideoInitialize"));
    const auto shutDown = reinterpret_cast<decltype(&VideoShutdown)>(find("VideoShutdown"));
    m_canPlayType = reinterpret_cast<decltype(&VideoCanPlayType)>(find("VideoCanPlayType"));
    const VideoHost host = {sizeof host, VIDEO_INTERFACE_VERSION, Player::stateChanged};
    if (!initialize || !shutDown || !m_canPlayType || !find("VideoCanPlayUrl") ||
        initialize(&host, &m_backend) != 0 || m_backend.version != VIDEO_INTERFACE_VERSION ||
        m_backend.size != sizeof m_backend) {
        logLine("No video backend in " + m_path + ": " + orEmpty(dlerror()));
        return false;
    }
    m_shutDown = shutDown;
    m_session.reset(soup_session_new_with_options("user-agent", m_webKit.userAgent().c_str(), "timeout",
                                                  stallSeconds, nullptr));
    // Offsets count the file's own bytes.
    soup_session_remove_feature_by_type(m_session.get(), SOUP_TYPE_CONTENT_DECODER);
    return true;
}

} // namespace velmo::web

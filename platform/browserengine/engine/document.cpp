/*
 * Routes each request of a document's scripts by the part of its name before the dot, to the
 * plug-ins, the media elements or the window. The window is looked up by number for every use,
 * since it may have closed before its document goes. A top document also lends the window its
 * script, from construction to destruction.
 */
#include "engine/document.h"

#include "engine/engine.h"

namespace velmo::web {

namespace {

/// All local apps share one origin, so a plug-in is told the app's folder as the host.
UrlParts originIn(Window *window, const std::string &origin)
{
    UrlParts parts = partsOf(origin);
    if (parts.scheme == "file" && window)
        parts.host = window->gate().appFolder();
    return parts;
}

} // namespace

Document::Document(Engine &engine, int window, Script script, const std::string &origin, bool isTop)
    : m_engine(engine),
      m_window(window),
      m_script(script),
      m_isTop(isTop),
      m_plugins(engine.plugins(), script, originIn(engine.window(window), origin)),
      m_media(
          engine.stage(), script, [&engine, window] { return engine.window(window); },
          partsOf(origin).scheme == "file")
{
    if (isTop)
        engine.stage().forgetFiles();
    // The window gets the address of a member, so the destructor has to detach it before the
    // document's memory goes.
    if (Window *own = engine.window(window); own && isTop)
        own->attach(&m_script);
}

Document::~Document()
{
    if (Window *window = m_engine.window(m_window))
        window->detach(&m_script);
}

Fields Document::serve(const std::string &name, Arguments &arguments)
{
    // "page.back" gives "page" and "back". Without a dot, npos + 1 wraps to 0 and both parts are
    // the whole name.
    const size_t dot = name.find('.');
    const std::string subject = name.substr(0, dot), verb = name.substr(dot + 1);
    if (subject == "plugin")
        return m_plugins.serve(verb, arguments);
    if (subject == "media")
        return m_media.serve(verb, arguments);
    if (name == "page.navigates")
        return {bool(webkit_settings_get_enable_spatial_navigation(m_engine.webKit().settings()))};
    Window *window = m_engine.window(m_window);
    if (window && name == "page.back") // The frame that has the focus gets the keys.
        window->backKey().passed(arguments.flag());
    else if (window && subject == "page" && m_isTop)
        window->hear(verb, arguments);
    return {};
}

} // namespace velmo::web

#pragma once

#include "media/mediaelements.h"
#include "plugins/documentplugins.h"

namespace velmo::web {

class Engine;

/// The host's side of one document in a web process: passes its scripts' requests on to its window, its
/// plug-ins and its media elements. Owned by that process's link.
class Document : public DocumentServer {
public:
    Document(Engine &engine, int window, Script script, const std::string &origin, bool isTop);
    ~Document() override;

    Fields serve(const std::string &name, Arguments &arguments) override;
    bool isRationed(const std::string &name) const override { return name.rfind("plugin.", 0) != 0; }

private:
    Engine &m_engine;
    const int m_window;
    const Script m_script;
    const bool m_isTop;
    DocumentPlugins m_plugins;
    MediaElements m_media;
};

} // namespace velmo::web

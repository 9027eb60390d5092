#pragma once

#include "bridge/link.h"
#include "plugins/objects.h"
#include "plugins/plugin.h"

namespace velmo::web {

/// One plug-in's share of one document: carries the page's reads, writes and calls to the plug-in, and the
/// plug-in's calls to the page. Destroying it unloads the document for the plug-in.
class Realm {
public:
    static jsplugin_engine_callbacks callbacks;

    /// `index` is what the page's side calls the plug-in.
    Realm(const Plugin &plugin, Script script, size_t index);
    ~Realm();

    void start();
    Fields serve(const std::string &verb, Arguments &arguments);

private:
    static jsplugin_engine_callbacks makeCallbacks();
    static int create(jsplugin_obj *reference, const Object &model, jsplugin_obj **made);

    Fields get(Arguments &arguments);
    Fields set(Arguments &arguments);
    Fields call(Arguments &arguments);
    Fields embed(Arguments &arguments);
    Fields attach(Arguments &arguments);
    Fields release(Arguments &arguments);
    Fields poll(Arguments &arguments);
    Fields trace(Arguments &arguments);
    Fields outcome(int code, bool hasValue, const jsplugin_value &value) const;

    const jsplugin_capability_table &m_hooks;
    const Script m_script;
    const double m_index;
    Objects m_objects;
    Object &m_root;
    std::vector<std::pair<jsplugin_obj *, jsplugin_poll>> m_polls;
    std::vector<std::pair<jsplugin_obj *, jsplugin_notify>> m_unloadListeners;
    /// How many of the page's requests are under way; no object goes while an outer one may be using it.
    int m_depth = 0;
    bool m_isUnloading = false;
};

} // namespace velmo::web

#pragma once

#include "object.h"

#include <map>

namespace jspp::__detail {

/// The calls that wait for their document's poll. Any thread adds; the engine's thread runs and drops them.
class callback_manager {
public:
    void _add_call_request(jsplugin_obj *root, const object &function, const call_parameters &parameters);
    /// In the order of adding. Calls that are added meanwhile wait for the next time.
    void dispatch_calls(jsplugin_obj *root);
    void drop_calls(jsplugin_obj *root) { take_calls(root); }

private:
    using calls = std::vector<std::pair<object, call_parameters>>;
    calls take_calls(jsplugin_obj *root);

    opera::Mutex queue_mutex;
    std::map<jsplugin_obj *, calls> pending_calls;
};

/// Never destroyed: the music library's threads outlast the plug-in's statics.
extern callback_manager &g_callback_manager;

} // namespace jspp::__detail

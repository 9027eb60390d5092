#pragma once

/// The door through which the browser engine enters. All of it runs on the engine's thread.

#include "interface.h"

/// What a plug-in adds to the binding. Any hook may be null.
struct JSPP_functions {
    void (*global_getter)(const std::string &name, jspp::result_context &) = nullptr;
    /// Serves <object> elements of the object types.
    opera::shared_ptr<jspp::interface> (*object_factory)(const std::string &type) = nullptr;
    /// Without it, no document may use the plug-in.
    bool (*access_check)(const std::string &protocol, const std::string &host, int port) = nullptr;
    std::vector<const char *> global_names;
    std::vector<const char *> object_types;
    void (*init_global_context)(jsplugin_obj *root) = nullptr;
    /// No document uses the plug-in any more.
    void (*all_unloaded)() = nullptr;
};

/// The record for the engine. A later call answers the same one, with the first call's functions.
jsplugin_capability_table *jspp_capabilities(const JSPP_functions &functions,
                                             jsplugin_engine_callbacks *engine);
void jspp_add_poll_function(jsplugin_obj *object, unsigned milliseconds, jsplugin_poll poll);

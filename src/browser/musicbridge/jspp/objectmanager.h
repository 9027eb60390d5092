#pragma once

#include "base/opera.h"

#include <browserengine/jsplugin.h>

#include <string>
#include <unordered_map>

namespace jspp {
class interface;
}

namespace jspp::__detail {

/// What the plug-in knows of a script object that it has made.
struct _s_object_private {
    /// Null once the document has unloaded.
    jsplugin_obj *root = nullptr;
    /// Empty for a method's function object, which has the name instead.
    opera::shared_ptr<interface> native_object;
    std::string method_name;
    std::string result_text;
};

/// The script objects that the plug-in has made, until the engine destroys them. A page chooses which
/// objects it hands in, so a record is always looked up here, never taken from the object. On the engine's
/// thread only.
class object_manager {
public:
    _s_object_private &add_object(jsplugin_obj *object, jsplugin_obj *parent);
    void remove_object(jsplugin_obj *object);
    /// The document has unloaded.
    void remove_parent(jsplugin_obj *root);

    /// Null for any object of somebody else's making.
    _s_object_private *find(jsplugin_obj *object);
    opera::shared_ptr<interface> native_of(jsplugin_obj *object);
    /// The root of the object's document; an object that the plug-in has not made is taken for a root.
    jsplugin_obj *find_most_parent(jsplugin_obj *object);
    /// A copy that lasts until the next text that is given through the same object.
    const char *keep_text(jsplugin_obj *object, const std::string &text);

private:
    std::unordered_map<jsplugin_obj *, _s_object_private> records;
    std::string text_of_roots;
};

/// Never destroyed: the engine may destroy objects after the plug-in's statics.
extern object_manager &g_objects;
extern jsplugin_engine_callbacks *g_opera_callbacks;

} // namespace jspp::__detail

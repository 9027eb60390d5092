#pragma once

#include "base/message.h"

#include <browserengine/jsplugin.h>

#include <deque>
#include <map>

namespace velmo::web {

class Realm;

/// What stands behind a plug-in's handle.
struct Object {
    enum Kind { Root, Native, Function, OfPage };

    Realm *realm = nullptr;
    Kind kind = Root;
    /// What the page's side calls it. The page numbers its own objects; the root is 0.
    int number = 0;
    jsplugin_obj *handle = nullptr;

    jsplugin_getter getter = nullptr;
    jsplugin_setter setter = nullptr;
    jsplugin_function call = nullptr;
    jsplugin_destructor destructor = nullptr;
    jsplugin_notify trace = nullptr;
    jsplugin_notify inserted = nullptr;
    jsplugin_notify removed = nullptr;
    /// A page's object has been handed over or marked since the last trace.
    bool isWanted = false;
};

/// The objects that one plug-in and one document share, and the values that name them. A value crosses the
/// bridge as two fields: its type and its content.
class Objects {
public:
    /// Null for what is no live handle, in any document.
    static Object *behind(const jsplugin_obj *handle);

    explicit Objects(Realm &realm) : m_realm(realm) {}
    Objects(const Objects &) = delete;

    /// The plug-in's own; the first one is the root. Null when too many are alive.
    Object *make(Object::Kind kind);
    Object *find(int number);
    /// Runs its destructor.
    void destroy(Object &object);
    /// All but the root, the newest first.
    void destroyAll();

    /// Runs the objects' trace callbacks, then lets go of the page's objects that are no longer wanted and
    /// answers their numbers.
    Fields sweep();

    /// A text stays in the arguments. An object that isn't this realm's reads as null.
    jsplugin_value take(Arguments &arguments);
    void put(const jsplugin_value &value, Fields &fields) const;

private:
    Object *add(std::map<int, Object> &objects, int number, Object::Kind kind);
    jsplugin_obj *takeHandle();

    Realm &m_realm;
    std::deque<jsplugin_obj> m_handles;
    /// Plug-ins keep the addresses of dead objects in their tables, so one comes back only after many others.
    std::deque<jsplugin_obj *> m_resting;
    int m_nextNumber = 0;
    std::map<int, Object> m_own;
    std::map<int, Object> m_ofPage;
};

} // namespace velmo::web

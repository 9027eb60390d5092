/*
 * Keeps the books on the objects that plug-ins and pages show each other, and turns values into
 * message fields and back. Each object has a number for the page's side and a handle for the
 * plug-in. One table shared by all realms leads from a live handle to its object, so a callback
 * that gets nothing but a handle can still find its realm. Dead handles leave that table at once,
 * but their memory rests before it is used again.
 */
#include "plugins/objects.h"

#include "base/glib.h"

#include <unordered_map>

namespace velmo::web {

namespace {

constexpr size_t maxLiving = 200000;
// Ten times as many numbers as objects may live, so the search for a free one ends soon.
constexpr int maxNumber = 10 * maxLiving;
/// How many handles of dead objects are kept before the oldest of them is used again.
constexpr size_t maxResting = 100000;
/// Tells the page's side to make a function of it.
constexpr double functionType = 8;

std::unordered_map<const jsplugin_obj *, Object *> &living()
{
    // Never destroyed, so it can still be used while other statics are torn down at exit.
    static auto &objects = *new std::unordered_map<const jsplugin_obj *, Object *>;
    return objects;
}

} // namespace

Object *Objects::behind(const jsplugin_obj *handle)
{
    const auto found = living().find(handle);
    return found == living().end() ? nullptr : found->second;
}

Object *Objects::make(Object::Kind kind)
{
    // They go round too: the page may yet be told of an object that it has just let go of.
    int number;
    // The first number given is 0, the root's. It is passed over later for as long as the root
    // lives.
    do {
        number = m_nextNumber;
        m_nextNumber = (m_nextNumber + 1) % maxNumber;
    } while (m_own.count(number));
    return add(m_own, number, kind);
}

Object *Objects::add(std::map<int, Object> &objects, int number, Object::Kind kind)
{
    // The limit counts the objects of all realms together. A root is exempt because the Realm
    // constructor dereferences what it gets without a check.
    if (kind != Object::Root && living().size() >= maxLiving)
        return nullptr;
    Object &object = objects[number] = {&m_realm, kind, number, takeHandle()};
    // The address holds until the object is erased, as a map doesn't move its nodes.
    return living()[object.handle] = &object;
}

jsplugin_obj *Objects::takeHandle()
{
    // With 100000 handles at rest a new one is still made; with 100001 the oldest is taken.
    if (m_resting.size() <= maxResting)
        return &m_handles.emplace_back();
    jsplugin_obj *const oldest = m_resting.front();
    m_resting.pop_front();
    *oldest = {};
    return oldest;
}

Object *Objects::find(int number)
{
    const auto found = m_own.find(number);
    return found == m_own.end() ? nullptr : &found->second;
}

void Objects::destroy(Object &object)
{
    // A copy, because the erasure below frees what the reference names. The handle is unlisted
    // before the destructor runs, so calls that it makes with it find nothing, and it goes to rest
    // only afterwards, so it can't be given out meanwhile.
    const Object dying = object;
    living().erase(dying.handle);
    (dying.kind == Object::OfPage ? m_ofPage : m_own).erase(dying.number);
    if (dying.destructor)
        dying.destructor(dying.handle);
    m_resting.push_back(dying.handle);
}

void Objects::destroyAll()
{
    // Goes from the highest number down, so the root, number 0, is what remains.
    while (m_own.size() > 1)
        destroy(m_own.rbegin()->second);
    while (!m_ofPage.empty())
        destroy(m_ofPage.begin()->second);
}

Fields Objects::sweep()
{
    // These callbacks may mark page objects through gcMark, so they must run before the marks are
    // read below.
    for (const auto &[number, object] : m_own) {
        if (object.trace)
            object.trace(object.handle);
    }
    Fields dropped;
    // Stops when the reply is full; what is left waits for the next sweep.
    for (auto next = m_ofPage.begin(); next != m_ofPage.end() && dropped.size() < Message::maxFields;) {
        Object &object = next++->second;
        // Reading the mark also clears it, so an object needs a new one to outlast the next sweep.
        // The iterator has already moved on, since destroy() erases the node.
        if (!std::exchange(object.isWanted, false)) {
            dropped.emplace_back(double(object.number));
            destroy(object);
        }
    }
    return dropped;
}

jsplugin_value Objects::take(Arguments &arguments)
{
    jsplugin_value value = {};
    const int type = arguments.integer();
    switch (type) {
    case JSP_TYPE_STRING:
        value.string = arguments.text().c_str();
        break;
    case JSP_TYPE_NUMBER:
        value.number = arguments.number();
        break;
    case JSP_TYPE_BOOLEAN:
        value.boolean = arguments.flag();
        break;
    case JSP_TYPE_PLUGIN_OBJECT: {
        const Object *object = find(arguments.integer());
        if (!object || object->kind == Object::Root)
            return {JSP_TYPE_NULL, {}};
        value.object = object->handle;
        break;
    }
    case JSP_TYPE_PAGE_OBJECT: {
        const int number = arguments.integer();
        // A page object's number that is new here gets its handle now; a known one keeps its
        // handle, so the plug-in can compare addresses.
        Object *object = m_ofPage.count(number) ? &m_ofPage[number] : add(m_ofPage, number, Object::OfPage);
        if (!object)
            return {JSP_TYPE_NULL, {}};
        object->isWanted = true;
        value.object = object->handle;
        break;
    }
    default:
        // Reads past the unused content, so that the next value starts at its type.
        arguments.flag();
        return {type == JSP_TYPE_NULL ? JSP_TYPE_NULL : JSP_TYPE_UNDEFINED, {}};
    }
    value.type = jsplugin_type(type);
    return value;
}

void Objects::put(const jsplugin_value &value, Fields &fields) const
{
    const auto append = [&](double type, Field content = {}) {
        fields.emplace_back(type);
        fields.push_back(std::move(content));
    };
    switch (value.type) {
    case JSP_TYPE_STRING:
    case JSP_TYPE_EXPRESSION:
        return append(value.type, orEmpty(value.string));
    case JSP_TYPE_NUMBER:
        return append(value.type, value.number);
    case JSP_TYPE_BOOLEAN:
        return append(value.type, value.boolean != 0);
    case JSP_TYPE_NULL:
        return append(value.type);
    case JSP_TYPE_PLUGIN_OBJECT:
    case JSP_TYPE_PAGE_OBJECT:
        // A plug-in may hand one document what another gave it.
        if (const Object *object = behind(value.object); object && object->realm == &m_realm) {
            // Indexed by Object::Kind, so both must keep the same order. A root goes out as null.
            const double types[] = {JSP_TYPE_NULL, JSP_TYPE_PLUGIN_OBJECT, functionType,
                                    JSP_TYPE_PAGE_OBJECT};
            return append(types[object->kind], double(object->number));
        }
        return append(JSP_TYPE_NULL);
    default:
        return append(JSP_TYPE_UNDEFINED);
    }
}

} // namespace velmo::web

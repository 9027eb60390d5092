#pragma once

#include "base/opera.h"

#include <browserengine/jsplugin.h>

#include <atomic>
#include <functional>
#include <string>
#include <vector>

namespace jspp {

class call_parameters;
class interface;

/// A hold on an object of a page, mostly a function. It keeps that object alive, and also the native object
/// that it was given to, until the document unloads. Made on the engine's thread; any thread may copy it,
/// and queue a call of it.
class object {
public:
    object() = default;
    /// The owner is the plug-in's script object that the page gave it to.
    object(jsplugin_obj *handle, jsplugin_obj *owner);

    bool valid() const { return _data && _data->is_valid; }
    explicit operator bool() const { return valid(); }
    bool operator==(const object &other) const { return _data && other._data && handle() == other.handle(); }
    jsplugin_obj *handle() const { return _data->handle; }
    jsplugin_obj *root() const { return _data->root; }

    /// Now, on the engine's thread.
    void call(const call_parameters &parameters) const;
    /// At the document's next poll.
    void call_delayed(const call_parameters &parameters) const;

    /// Tells the engine which objects of the document are still held.
    static void mark_all(jsplugin_obj *root);
    static void invalidate_all(jsplugin_obj *root);

private:
    struct _s_data {
        jsplugin_obj *handle;
        jsplugin_obj *root;
        opera::shared_ptr<interface> owner;
        std::atomic<bool> is_valid{true};
    };

    static std::vector<opera::weak_ptr<_s_data>> &active_objects();
    static std::vector<opera::shared_ptr<_s_data>> held_in(jsplugin_obj *root);
    void require_valid() const;

    opera::shared_ptr<_s_data> _data;
};

/// The arguments of a call into a page. They become script values only when the call is made.
class call_parameters {
public:
    template <class... Values>
    static call_parameters of(const Values &...values)
    {
        call_parameters parameters;
        (parameters.add(values), ...);
        return parameters;
    }

    void add(double number);
    void add(int number) { add(double(number)); }
    void add(unsigned number) { add(double(number)); }
    void add(bool flag);
    /// Null is the empty text.
    void add(const char *text) { add(std::string(text ? text : "")); }
    void add(const std::string &text);
    /// Undefined once it is invalid.
    void add(const object &held);
    /// An empty pointer is null.
    void add(opera::shared_ptr<interface> native);
    void add_null();
    void add_undefined();

    /// The texts last as long as this list.
    void generate_values(jsplugin_obj *owner, std::vector<jsplugin_value> &values) const;

private:
    void add_value(const jsplugin_value &value);

    std::vector<std::function<jsplugin_value(jsplugin_obj *owner)>> entries;
};

} // namespace jspp

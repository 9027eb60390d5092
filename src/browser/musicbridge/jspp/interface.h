#pragma once

#include "contexts.h"

#include <map>

namespace jspp {

/// The base of all that a page can see: an object's members by name, and its script object in each document.
/// Always owned by a shared pointer, of which each script object holds one. Any thread may build one; once it
/// is handed out, its members belong to the engine's thread.
class interface : public opera::enable_shared_from_this<interface> {
public:
    interface() = default;
    interface(const interface &) = delete;
    virtual ~interface() = default;

    /// Its script object in the owner's document, which is made when there is none.
    jsplugin_obj *create_object(jsplugin_obj *owner);
    /// Makes an <object> element one more script object of it.
    void create_object(jsplugin_obj *root, jsplugin_obj *element, jsplugin_getter *getter,
                       jsplugin_setter *setter, jsplugin_destructor *destructor, jsplugin_notify *gc);
    /// Null while it has none there.
    jsplugin_obj *instance_in(jsplugin_obj *root) const;
    void forget_instance(jsplugin_obj *root, jsplugin_obj *instance);

protected:
    using method = std::function<void(function_context &)>;
    using getter = std::function<void(result_context &)>;
    using setter = std::function<void(parameter_context &)>;
    using index_getter = std::function<void(const std::string &name, result_context &)>;
    using index_setter = std::function<void(const std::string &name, parameter_context &)>;

    /// Methods, getters and constants share one set of names, setters have another; a name that is taken
    /// throws. The signature has a letter for each argument, and only goes to the engine.
    void _function(const std::string &name, method member, const char *signature);
    void _attribute_get(const std::string &name, getter member);
    void _attribute_set(const std::string &name, setter member);
    void _enum(const std::string &name, double value);
    void _enum(const std::string &name, const std::string &value);
    /// For all other names.
    void _index_get(index_getter member) { _index_getter = std::move(member); }
    void _index_set(index_setter member) { _index_setter = std::move(member); }

    /// A method, or else a getter.
    struct readable {
        method call;
        const char *signature = nullptr;
        getter get;
    };
    /// Empty for an unknown name. A class of which there are many objects answers for its members here,
    /// and so needn't register them in each object.
    virtual readable _find_readable(const std::string &name);
    virtual setter _find_setter(const std::string &name);

private:
    void try_register(const std::string &name, readable member);

    static int _static_getter(jsplugin_obj *object, const char *name, jsplugin_value *value);
    static int _static_setter(jsplugin_obj *object, const char *name, jsplugin_value *value);
    static int _static_call(jsplugin_obj *object, jsplugin_obj *function, int count,
                            jsplugin_value *arguments, jsplugin_value *result);
    static int _static_destructor(jsplugin_obj *object);
    static void _static_gc(jsplugin_obj *) {}
    static jsplugin_obj *create_function(jsplugin_obj *owner, const std::string &name, const char *signature);

    /// From the document's root to the script object.
    std::map<jsplugin_obj *, jsplugin_obj *> _instances;
    std::map<std::string, readable> _readables;
    std::map<std::string, setter> _setters;
    index_getter _index_getter;
    index_setter _index_setter;
};

} // namespace jspp

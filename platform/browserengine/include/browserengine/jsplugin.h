#pragma once

/// Script plug-ins give pages objects whose members are native code. The engine loads each library in
/// $OPERA_DIR/jsplugins, and the host program itself when that exports jsplugin_capabilities.
///
/// Everything runs on the engine's thread, while the page's script waits. Texts are copied at once, either
/// way. Every object belongs to one document; when that unloads, its unload listeners run, then the
/// destructors of its objects, and then all of its handles are void.

#include <cstdint>

/// Made by the engine only, with the pointer null. A page's object has the same handle as long as it is held.
struct jsplugin_obj {
    void *plugin_private;
};

struct jsplugin_attr {
    const char *name;
    const char *value;
};

enum jsplugin_type : int32_t {
    JSP_TYPE_UNDEFINED = 0,
    JSP_TYPE_PLUGIN_OBJECT = 1, ///< an object or a function that this plug-in made
    JSP_TYPE_PAGE_OBJECT = 2,   ///< held until a trace has passed without marking it
    JSP_TYPE_STRING = 3,        ///< UTF-8
    JSP_TYPE_NUMBER = 4,
    JSP_TYPE_BOOLEAN = 5,
    JSP_TYPE_NULL = 6,
    JSP_TYPE_EXPRESSION = 7 ///< a text that the page evaluates; from the plug-in only
};

struct jsplugin_value {
    jsplugin_type type;
    union {
        jsplugin_obj *object;
        const char *string;
        double number;
        int boolean;
    };
};

/// An exception's text stands in the value, and is thrown as a string.
enum jsplugin_getter_result {
    JSP_GET_NO_VALUE = 0,
    JSP_GET_VALUE = 1,
    JSP_GET_VALUE_CACHE = 2, ///< the page needn't ask for this name again
    JSP_GET_NOT_FOUND = 3,
    JSP_GET_EXCEPTION = 5
};
enum jsplugin_setter_result {
    JSP_PUT_DONE = 1,
    JSP_PUT_UNCHANGED = 2,
    JSP_PUT_NOT_FOUND = 4, ///< the page keeps the value as a plain member of the object
    JSP_PUT_EXCEPTION = 5
};
enum jsplugin_call_result {
    JSP_CALL_NO_METHOD = 0, ///< throws a TypeError
    JSP_CALL_VALUE = 1,
    JSP_CALL_NO_VALUE = 2,
    JSP_CALL_EXCEPTION = 4
};
enum jsplugin_create_result {
    JSP_CREATE_FAILED = -1,
    JSP_CREATE_NONE = 0,
    JSP_CREATE_NO_MEMORY = 1,
    JSP_CREATE_DONE = 2
};
constexpr int JSP_DESTROYED = 1;
constexpr int JSP_POLL_AGAIN = 1;

using jsplugin_getter = int (*)(jsplugin_obj *object, const char *name, jsplugin_value *result);
using jsplugin_setter = int (*)(jsplugin_obj *object, const char *name, jsplugin_value *value);
/// `self` is always an object of this plug-in and of the function's document, though a page can choose which;
/// never a function or the document's root.
using jsplugin_function = int (*)(jsplugin_obj *self, jsplugin_obj *function, int count,
                                  jsplugin_value *arguments, jsplugin_value *result);
/// The page has let go of the object, or has unloaded.
using jsplugin_destructor = int (*)(jsplugin_obj *object);
using jsplugin_notify = void (*)(jsplugin_obj *object);
/// Runs until it answers something else than JSP_POLL_AGAIN, or the document unloads.
using jsplugin_poll = int (*)(const jsplugin_obj *object);

/// `reference` is any handle of the document. Those without a result of their own answer 0, or -1 when a
/// handle is void. Unnamed arguments are null.
struct jsplugin_engine_callbacks {
    /// The signature is not enforced: the function gets the arguments as the page gave them.
    int (*createFunction)(jsplugin_obj *reference, jsplugin_getter, jsplugin_setter, jsplugin_function call,
                          jsplugin_function, const char *signature, jsplugin_destructor destructor,
                          jsplugin_notify, jsplugin_obj **function);
    int (*createObject)(jsplugin_obj *reference, jsplugin_getter getter, jsplugin_setter setter,
                        jsplugin_destructor destructor, jsplugin_notify trace, jsplugin_obj **object);
    void *reserved2;
    int (*addPollFunction)(jsplugin_obj *object, unsigned milliseconds, jsplugin_poll poll);
    /// Calls a function of the page, which may call the plug-in in turn, and waits for it, though not for one
    /// that takes longer than a quarter of a second. What it returns or throws is dropped.
    int (*callFunction)(jsplugin_obj *root, jsplugin_obj *, jsplugin_obj *function, int count,
                        jsplugin_value *arguments, void *, void *);
    void *reserved5[2];
    int (*addUnloadListener)(jsplugin_obj *object, jsplugin_notify listener);
    void *reserved8[6];
    /// During a trace only.
    int (*gcMark)(jsplugin_obj *object);
};

/// Any member may be null. `root` stands for the plug-in's share of one document.
struct jsplugin_capability_table {
    /// Both end with a null. The types are those of <object> elements.
    const char *const *globalNames;
    const char *const *objectTypes;
    jsplugin_getter globalGetter;
    jsplugin_setter globalSetter;
    /// Once for a document, before it first uses the plug-in.
    void (*initHook)(jsplugin_obj *root);
    /// The last call for a document.
    void (*destroyHook)(jsplugin_obj *root);
    /// Makes `element` the object behind an <object> element.
    int (*handleObjectHook)(jsplugin_obj *root, jsplugin_obj *element, int count, jsplugin_attr *attributes,
                            jsplugin_getter *getter, jsplugin_setter *setter, jsplugin_destructor *destructor,
                            jsplugin_notify *trace, jsplugin_notify *inserted, jsplugin_notify *removed);
    /// Non-zero lets documents of that origin see the plug-in: ("https", "example.org", 443), with the port
    /// always given. A local page comes as ("file", its app's folder, 0). Documents without an origin see no
    /// plug-in, and only local pages see one that has no such hook.
    int (*allowAccessHook)(const char *protocol, const char *host, int port);
    /// Every few seconds: marks the page's objects that the plug-in still needs.
    int (*gcTraceHook)(jsplugin_obj *root);
};

/// The plug-in's entry; answers 0. The engine's table lasts as long as the process.
extern "C" __attribute__((visibility("default"))) int
jsplugin_capabilities(jsplugin_capability_table **capabilities, jsplugin_engine_callbacks *callbacks);

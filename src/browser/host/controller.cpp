// The script plug-in behind <object type="application/opera-controller">, with which a local page steers
// the main window. It runs inside the engine, so it only writes to the FIFO that the host reads afterwards.

#include "controlrecord.h"
#include "log.h"

#include <browserengine/jsplugin.h>

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>

namespace velmo::browser {

namespace {

jsplugin_engine_callbacks *g_engine;
bool g_initialized;
int g_pipe = -1;

bool looksLikeFormat(const char *path)
{
    const char *percent = std::strchr(path, '%');
    return percent && percent[1] && std::strchr("%EGXcdefginopsu", percent[1]);
}

void initialize()
{
    if (const char *path = std::getenv(controllerVariable)) {
        if (looksLikeFormat(path)) {
            LOG_ERROR("Potentially tainted string");
            return;
        }
        // Never blocking: the reader is this very thread.
        g_pipe = open(path, O_WRONLY | O_SYNC | O_NONBLOCK | O_CLOEXEC);
        if (g_pipe < 0)
            LOG_ERROR("Could not open control pipe in controller plugin: %s", std::strerror(errno));
        else
            unlink(path);
    }
    g_initialized = true;
}

void write_all(const ControlRecord &record)
{
    if (g_pipe < 0)
        LOG_ERROR("No control pipe to write to in controller.c");
    else if (write(g_pipe, &record, sizeof record) != sizeof record)
        LOG_ERROR("Unsuccesful write to pipe in controller.c: %s", std::strerror(errno));
}

template <ControlRecord::Opcode opcode>
int ctrl_command(jsplugin_obj *, jsplugin_obj *, int, jsplugin_value *, jsplugin_value *)
{
    write_all({opcode});
    return JSP_CALL_NO_VALUE;
}

int ctrl_openUrl(jsplugin_obj *, jsplugin_obj *, int count, jsplugin_value *arguments, jsplugin_value *result)
{
    if (count < 1 || arguments[0].type != JSP_TYPE_STRING) {
        result->type = JSP_TYPE_STRING;
        result->string = "openUrl needs an address";
        return JSP_CALL_EXCEPTION;
    }
    ControlRecord record{ControlRecord::OpenUrl};
    std::strncpy(record.url, arguments[0].string, sizeof record.url - 1);
    write_all(record);
    return JSP_CALL_NO_VALUE;
}

constexpr struct {
    const char *name;
    const char *signature;
    jsplugin_function call;
} methods[] = {
    {"openUrl", "s", ctrl_openUrl},
    {"stop", "", ctrl_command<ControlRecord::Stop>},
    {"back", "", ctrl_command<ControlRecord::Back>},
    {"forward", "", ctrl_command<ControlRecord::Forward>},
    {"reload", "", ctrl_command<ControlRecord::Reload>},
    {"exit", "", ctrl_command<ControlRecord::Exit>},
};

int ctrl_getter(jsplugin_obj *object, const char *name, jsplugin_value *result)
{
    if (std::strcmp(name, "test") == 0) {
        result->type = JSP_TYPE_BOOLEAN;
        result->boolean = 1;
        return JSP_GET_VALUE;
    }
    for (const auto &method : methods) {
        if (std::strcmp(name, method.name) != 0)
            continue;
        result->type = JSP_TYPE_PLUGIN_OBJECT;
        const int made = g_engine->createFunction(object, nullptr, nullptr, method.call, nullptr,
                                                  method.signature, nullptr, nullptr, &result->object);
        return made < 0 ? JSP_GET_NO_VALUE : JSP_GET_VALUE_CACHE;
    }
    return JSP_GET_NOT_FOUND;
}

int ctrl_setter(jsplugin_obj *, const char *, jsplugin_value *)
{
    return JSP_PUT_UNCHANGED;
}

int handle_object(jsplugin_obj *, jsplugin_obj *, int, jsplugin_attr *, jsplugin_getter *getter,
                  jsplugin_setter *setter, jsplugin_destructor *destructor, jsplugin_notify *,
                  jsplugin_notify *inserted, jsplugin_notify *removed)
{
    if (!g_initialized)
        initialize();
    *getter = ctrl_getter;
    *setter = ctrl_setter;
    *destructor = [](jsplugin_obj *) { return JSP_DESTROYED; };
    *inserted = *removed = [](jsplugin_obj *) {};
    return JSP_CREATE_DONE;
}

} // namespace

extern "C" int jsplugin_capabilities(jsplugin_capability_table **capabilities,
                                     jsplugin_engine_callbacks *callbacks)
{
    static const char *const globalNames[] = {nullptr};
    static const char *const objectTypes[] = {"application/opera-controller", nullptr};
    static jsplugin_capability_table table{};
    table.globalNames = globalNames;
    table.objectTypes = objectTypes;
    table.handleObjectHook = handle_object;

    g_engine = callbacks;
    *capabilities = &table;
    return 0;
}

} // namespace velmo::browser

/*
 * Defines engine functions and the hosts' writeLog for the linker, so that the code under test
 * calls them unchanged. The engine functions turn their arguments into a line through note(),
 * which also reports success to the caller; writeLog keeps just the text. Taking either list
 * empties it.
 */
#include "notes.h"

#include <browserengine/opera.h>
#include <host/log.h>

#include <utility>

namespace {

QStringList g_calls;
QStringList g_log;

template <typename... Numbers>
int note(QString call, Numbers... numbers)
{
    // The fold puts a space before each number, so key with 0, 97 and 2 becomes "key 0 97 2".
    g_calls << (call + ... + (' ' + QString::number(numbers)));
    return GOGI_OK;
}

} // namespace

QStringList velmo::test::engineCalls()
{
    return std::exchange(g_calls, {});
}

QStringList velmo::test::logLines()
{
    return std::exchange(g_log, {});
}

void velmo::browser::writeLog(LogKind, const LogSite &, const std::string &text)
{
    g_log << QString::fromStdString(text);
}

// clang-format off
int gogi_keyboard_evt(int event, int key, int modifiers) { return note("key", event, key, modifiers); }
int gogi_mouse_evt(int event, int x, int y, int button, int clicks, int, GOGI_Screen *) { return note("mouse", event, x, y, button, clicks); }
int gogi_wheel_evt(int, int x, int y, int delta, int, GOGI_Screen *) { return note("wheel", x, y, delta); }
int gogi_add_font(const char *path) { return note(QString("font ") + path); }
int op_open_url(GOGI_OperaWindow *, const char *url) { return note(QString("open ") + url); }
int op_prev_page(GOGI_OperaWindow *) { return note("back"); }
int op_next_page(GOGI_OperaWindow *) { return note("forward"); }
int op_stop(GOGI_OperaWindow *) { return note("stop"); }
int op_reload(GOGI_OperaWindow *) { return note("reload"); }
// clang-format on

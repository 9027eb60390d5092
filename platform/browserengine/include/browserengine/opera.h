#pragma once

/// The browser engine and its windows; see gogi.h for threads and results. A handle that has been closed is
/// refused. The engine's resources lie in $OPERA_DIR (else in opera_dir beside the program), and what pages
/// store, opera.ini and current.lng in $OPERA_HOME (else pages store nothing that lasts).

#include <browserengine/events.h>

struct GOGI_FontFamilies {
    const char *serif, *sansSerif, *cursive, *fantasy, *monospace, *fallback;
};

/// Once in a process.
int op_create_opera(GOGI_Opera **opera, GOGI_NotificationCallback notify, const GOGI_FontFamilies *fonts,
                    int flags);
/// Closes the windows that are left and ends the engine's processes.
int op_terminate_opera(GOGI_Opera *opera);

/// Does what is due and answers the milliseconds until the next slice; 0 means at once.
int op_run_slice(GOGI_Opera *opera);
/// A descriptor that is readable when the next slice is due early: a picture has come, a script waits for a
/// plug-in, the host has called the engine. The host adds it to its wait between slices, and never reads it.
int op_get_wakeup_fd(GOGI_Opera *opera);

/// From opera.ini; the text lasts as long as the engine. Fails when there is none.
int op_get_pref(GOGI_Opera *opera, const char *section, const char *key, const char **value);
/// The extension goes into the user agent's first brackets, the suffix behind its end; both for
/// windows that are made afterwards.
int op_set_uastring_extension(GOGI_Opera *opera, const char *text);
int op_set_uastring_suffix(GOGI_Opera *opera, const char *text);

/// Requests of local pages for "scheme://..." become GOGI_EVENT_PROTOCOL_REQUEST. They never replace the
/// page, enter the history or reach a log. Pages from the network can't make them.
int op_add_protocol(GOGI_Opera *opera, const char *scheme, int flags);
int op_protocol_finished(GOGI_ProtocolRequest *request, int status);

/// This engine has no feed reader and no debugger that it could connect to: both fail.
int op_feeds_subscribe(const char *url);
int op_dragonfly_connect(const char *host, int port);

/// A new window is shown, opaque, on top and as large as the screen.
int op_create_window(GOGI_Opera *opera, GOGI_OperaWindow **window, void *windowData, GOGI_Screen *screen);
int op_close_window(GOGI_Opera *opera, GOGI_OperaWindow *window);
int op_get_window_data(GOGI_OperaWindow *window, void **windowData);
int op_set_window_rect(GOGI_OperaWindow *window, const GOGI_Rect *rect);
int op_get_window_rect(GOGI_OperaWindow *window, GOGI_Rect *rect);
int op_set_window_transparent(GOGI_OperaWindow *window, int transparent);
int op_raise_window(GOGI_OperaWindow *window);
int op_set_focus(GOGI_OperaWindow *window);
int op_show_window(GOGI_OperaWindow *window);
int op_hide_window(GOGI_OperaWindow *window);

/// Pages are always laid out for the window's width and zoomed as a whole: these two change nothing.
int op_set_rendering_mode(GOGI_OperaWindow *window, int mode);
int op_set_true_zoom(GOGI_OperaWindow *window, int on);
int op_set_zoom(GOGI_OperaWindow *window, double percent);
int op_hide_scrollbars(GOGI_OperaWindow *window);

/// Takes an address, an absolute path (with a query, if need be) or "opera:blank". A local page reaches the
/// files of the folder that the host opened it in, and no others. Works whatever the last page is doing.
int op_open_url(GOGI_OperaWindow *window, const char *url);
/// These two fail when there is no such page.
int op_prev_page(GOGI_OperaWindow *window);
int op_next_page(GOGI_OperaWindow *window);
int op_stop(GOGI_OperaWindow *window);
int op_reload(GOGI_OperaWindow *window);
/// Runs the script in the window's page, later; after the page has loaded, if it is loading.
int op_execute_atvef_javascript(GOGI_OperaWindow *window, const char *script);
/// The text lasts until the next slice. Fails when the page has no icon.
int op_get_document_icon_url(GOGI_OperaWindow *window, const char **url);

/// The arrow keys move a highlight through the page, unless this is switched off. It holds for all windows.
int op_set_spatial_navigation(GOGI_Opera *opera, int on);
/// With this, an arrow that finds nothing more becomes
/// GOGI_EVENT_NAVIGATION_LEFT.
int op_set_sn_leave_listener(GOGI_OperaWindow *window);
int op_clear_highlight(GOGI_OperaWindow *window);
int op_reset_navigation(GOGI_OperaWindow *window);
/// Highlights the item that lies nearest in that direction from a point of the window.
int op_mark_next_item_in_direction(GOGI_OperaWindow *window, int direction, int x, int y, int width,
                                   int height);

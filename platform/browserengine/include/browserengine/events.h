#pragma once

/// What the engine tells its host. A record and its texts last only as long as the notification.

#include <browserengine/gogi.h>

struct GOGI_Opera;
struct GOGI_OperaWindow;
struct GOGI_ProtocolRequest;

/// Each with the members of GogiOperaEventData that it fills.
enum GOGI_Event {
    GOGI_EVENT_WINDOW_CLOSED = 2,
    GOGI_EVENT_RECT_WANTED = 3,    ///< rect: the page wants that size
    GOGI_EVENT_AUTHENTICATION = 7, ///< authentication
    GOGI_EVENT_URL_CHANGED = 9,    ///< url
    GOGI_EVENT_LOADING_STARTED = 10,
    GOGI_EVENT_LOADING_FINISHED = 11, ///< loadStatus
    GOGI_EVENT_STATUS_TEXT = 13,      ///< text
    GOGI_EVENT_VIEWPORT_WIDTH = 18,   ///< viewportWidth: 0 when the page names none
    GOGI_EVENT_ICON_CHANGED = 19,
    GOGI_EVENT_HIGHLIGHTED = 22,
    GOGI_EVENT_DIALOG = 37,           ///< dialog
    GOGI_EVENT_CANCEL_DIALOG = 38,    ///< dialog.id
    GOGI_EVENT_PROTOCOL_REQUEST = 49, ///< url, scheme, request
    GOGI_EVENT_HISTORY = 50,          ///< canGoBack, canGoForward
    GOGI_EVENT_ACTION = 52,           ///< text: "Exit" when the page of the first window closes itself
    GOGI_EVENT_NAVIGATION_LEFT = 53,  ///< direction, x
    GOGI_EVENT_SUBSCRIBE_FEED = 54,   ///< url
    GOGI_EVENT_SHOW_FEEDS = 55,
    GOGI_EVENT_SCREEN_INVALID = 61,
    GOGI_EVENT_SLICE_WANTED = 64,      ///< milliseconds
    GOGI_EVENT_WAIT_FOR_INPUT = 65,    ///< milliseconds
    GOGI_EVENT_PLATFORM_MESSAGE = 118, ///< text: what a page passed to opera.postPlatformMessage()
    GOGI_EVENT_BACK = 119              ///< back: where the remote's Back leads
};

enum GOGI_LoadStatus {
    GOGI_LOAD_DONE = 0,
    GOGI_LOAD_STOPPED = 1,
    GOGI_LOAD_FAILED = 3,
    GOGI_LOAD_NO_PAGE = 4
};

enum GOGI_Back {
    GOGI_BACK_STAYS = 0,
    GOGI_BACK_RETURNS = 1, ///< to the page before
    GOGI_BACK_WARNS = 2,   ///< The next one leaves, which the viewer is told until another of these comes.
    GOGI_BACK_LEAVES = 3
};

enum GOGI_Direction { GOGI_UP = 1, GOGI_RIGHT = 2, GOGI_DOWN = 3, GOGI_LEFT = 4 };

enum GOGI_DialogKind {
    GOGI_DIALOG_ALERT = 0,
    GOGI_DIALOG_CONFIRM = 1,
    GOGI_DIALOG_PROMPT = 2,
    GOGI_DIALOG_CERTIFICATE_WARNING = 8,
    GOGI_DIALOG_PASSWORD = 9,
    GOGI_DIALOG_CERTIFICATE_CHOICE = 10,
    GOGI_DIALOG_FILE = 11,
    GOGI_DIALOG_FOLDER = 12,
    GOGI_DIALOG_USER_AND_PASSWORD = 16,
    GOGI_DIALOG_USER_SCRIPT = 19
};

enum GOGI_DialogButton {
    GOGI_DIALOG_OK = 1,
    GOGI_DIALOG_CANCEL = 2,
    GOGI_DIALOG_OPEN = 4,
    GOGI_DIALOG_SAVE = 8,
    GOGI_DIALOG_YES = 128,
    GOGI_DIALOG_INSTALL = 256,
    GOGI_DIALOG_DELETE = 512,
    GOGI_DIALOG_NO = 1024
};

/// Answers a dialog, at any time, even inside its notification; until then its page stands still. The values
/// are null or texts from malloc, which the engine frees; for the two certificate kinds they are numbers.
/// An answer to a dialog that is gone is ignored. A notification that is not handled counts as "cancel".
using GOGI_DialogCallback = void (*)(void *id, int button, void *value1, void *value2);

struct GOGI_Certificate {
    int32_t number = 0;
    /// Subject, issuer, valid from, valid until.
    const char *texts[4] = {};
};

struct GOGI_DialogData {
    int32_t kind = GOGI_DIALOG_ALERT;
    const char *title = nullptr;
    const char *message = nullptr;
    uint16_t buttons = 0;
    void *id = nullptr;
    GOGI_DialogCallback callback = nullptr;
    const char *defaultText = nullptr;
    int32_t certificateCount = 0;
    const GOGI_Certificate *certificates = nullptr;
};

enum GOGI_AuthenticationKind {
    GOGI_AUTH_SERVER = 0,
    GOGI_AUTH_SERVER_AGAIN = 1,
    GOGI_AUTH_PROXY = 2,
    GOGI_AUTH_PROXY_AGAIN = 3
};

/// Answered with GOGI_DIALOG_OK, the user's name and the password.
struct GOGI_AuthenticationData {
    void *context = nullptr;
    GOGI_DialogCallback callback = nullptr;
    int32_t kind = GOGI_AUTH_SERVER;
    const char *title = nullptr;
    const char *userName = nullptr;
    const char *message = nullptr;
};

struct GogiOperaEventData {
    const char *url = nullptr;
    const char *scheme = nullptr;
    const char *text = nullptr;
    GOGI_ProtocolRequest *request = nullptr;
    GOGI_Rect rect;
    int32_t loadStatus = GOGI_LOAD_DONE;
    int32_t viewportWidth = 0;
    int32_t back = GOGI_BACK_STAYS;
    int32_t direction = 0;
    int32_t x = 0;
    int32_t milliseconds = 0;
    bool canGoBack = false;
    bool canGoForward = false;
    GOGI_DialogData dialog;
    GOGI_AuthenticationData authentication;
};

/// Answers GOGI_OK or GOGI_NOT_HANDLED. The record is never null. It may send input, answer dialogs and zoom;
/// every other call into the engine has to wait until the slice is over.
using GOGI_NotificationCallback = int (*)(GOGI_Opera *opera, GOGI_OperaWindow *window, int event,
                                          GogiOperaEventData *data);

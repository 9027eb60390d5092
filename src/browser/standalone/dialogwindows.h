#pragma once

#include "dialog.h"

#include <host/actionqueue.h>

#include <list>

namespace velmo::browser {

/// The dialogs that wait for an answer, each in a window of its own. Owned by the host.
class DialogWindows {
public:
    /// The focus returns to `mainWindow`, which may be null, when the last dialog has gone.
    DialogWindows(GOGI_Opera *opera, GOGI_Screen *screen, GOGI_OperaWindow *mainWindow, std::string pagePath);

    // These two don't call the engine, and so may be used inside its notifications.
    /// Queues the opening of its window; false when the queue is full.
    bool add(std::unique_ptr<Dialog> dialog, OperaActionQueue &queue);
    /// It is not shown or answered from now on.
    void cancel(void *identifier);

    /// Closes the windows of those that are cancelled or answered.
    void closeFinished();
    /// A page has asked for a "dialog:" address. Nothing happens unless that is the page of an open dialog.
    void answer(GOGI_OperaWindow *window, GOGI_ProtocolRequest *request, std::string_view text);

private:
    struct Entry {
        std::unique_ptr<Dialog> dialog;
        GOGI_OperaWindow *window = nullptr;
        bool isOver = false;
    };
    class ShowAction;

    void show(Entry &entry);

    GOGI_Opera *const m_opera;
    GOGI_Screen *const m_screen;
    GOGI_OperaWindow *const m_mainWindow;
    const std::string m_pagePath;
    /// The newest comes last.
    std::list<std::shared_ptr<Entry>> m_entries;
};

} // namespace velmo::browser

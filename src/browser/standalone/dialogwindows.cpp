/*
 * Opens a window for each dialog, passes its answer on and closes it again. add() only stores an
 * entry and queues a ShowAction, which calls show() when it is executed; cancel() only sets
 * isOver. The windows are closed in closeFinished(), which answer() calls itself, but which has to
 * be called separately after cancel(). The action and the list share the entry, so it stays valid
 * in the queue even when the list has dropped it.
 */
#include "dialogwindows.h"

#include <browserengine/opera.h>
#include <host/log.h>

namespace velmo::browser {

namespace {

constexpr GOGI_Rect dialogRect = {312, 0, 400, 768};

} // namespace

class DialogWindows::ShowAction : public OperaAction {
public:
    ShowAction(DialogWindows &windows, std::shared_ptr<Entry> entry)
        : m_windows(windows), m_entry(std::move(entry))
    {
    }

    void execute() override
    {
        // The dialog may have been cancelled while the action was queued.
        if (!m_entry->isOver)
            m_windows.show(*m_entry);
    }

    std::string Type() const override
    {
        return m_entry->dialog->identifier() ? "AsyncDialogAction" : "AuthDialogAction";
    }

private:
    DialogWindows &m_windows;
    const std::shared_ptr<Entry> m_entry;
};

DialogWindows::DialogWindows(GOGI_Opera *opera, GOGI_Screen *screen, GOGI_OperaWindow *mainWindow,
                             std::string pagePath)
    : m_opera(opera), m_screen(screen), m_mainWindow(mainWindow), m_pagePath(std::move(pagePath))
{
}

bool DialogWindows::add(std::unique_ptr<Dialog> dialog, OperaActionQueue &queue)
{
    const auto entry = std::make_shared<Entry>(Entry{std::move(dialog)});
    if (!queue.add(std::make_unique<ShowAction>(*this, entry)))
        return false;
    // Listed only once it is queued, so that a full queue leaves no entry behind that would never
    // be shown.
    m_entries.push_back(entry);
    return true;
}

void DialogWindows::cancel(void *identifier)
{
    // Null must match nothing, or it would cancel the log-ins, whose identifier is null.
    for (const auto &entry : m_entries)
        entry->isOver |= identifier && entry->dialog->identifier() == identifier;
}

void DialogWindows::show(Entry &entry)
{
    if (op_create_window(m_opera, &entry.window, entry.dialog.get(), m_screen) != GOGI_OK)
        return LOG_ERROR("Could not create dialog window.");
    if (op_set_window_rect(entry.window, &dialogRect) != GOGI_OK)
        return LOG_ERROR("Could not set dialog window size.");
    if (op_set_focus(entry.window) != GOGI_OK)
        LOG_ERROR("Could not set focus to dialog window.");
    if (op_open_url(entry.window, (m_pagePath + "?" + entry.dialog->query()).c_str()) != GOGI_OK)
        LOG_ERROR("Could not open dialog html file (%s).", m_pagePath.c_str());
}

void DialogWindows::answer(GOGI_OperaWindow *window, GOGI_ProtocolRequest *request, std::string_view text)
{
    for (const auto &entry : m_entries) {
        if (entry->isOver || entry->window != window)
            continue;
        op_protocol_finished(request, 200);
        entry->isOver = true;
        entry->dialog->answer(text);
        // closeFinished() erases the entry that the loop stands on, so the loop must end here.
        return closeFinished();
    }
}

void DialogWindows::closeFinished()
{
    std::vector<GOGI_OperaWindow *> closing;
    m_entries.remove_if([&](const auto &entry) {
        if (entry->isOver && entry->window)
            closing.push_back(entry->window);
        return entry->isOver;
    });
    // An entry that never got a window took no focus, so the focus stays where it is.
    if (closing.empty())
        return;

    for (GOGI_OperaWindow *window : closing)
        op_close_window(m_opera, window);
    GOGI_OperaWindow *topmost = m_mainWindow;
    // The last entry with a window wins. With A and B open and C still queued, B gets the focus.
    for (const auto &entry : m_entries)
        topmost = entry->window ? entry->window : topmost;
    if (topmost)
        op_set_focus(topmost);
}

} // namespace velmo::browser

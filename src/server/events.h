#pragma once

/// The events through which callbacks and signals reach the main thread.

#include <nexus/bkni.h>

namespace velmo {

/// Ends the main loop's wait: an infrared code or a request has come.
inline BKNI_EventHandle irEventHandle;
/// The compositor has stopped.
inline BKNI_EventHandle g_InactiveEvent;
inline BKNI_EventHandle g_ExitMainLoopEvent;
/// A hot-plug has been handled.
inline BKNI_EventHandle g_HdmiGraceEvent;

void createEvents();
void destroyEvents();

/// A platform callback that sets the event given as its context.
void setEventCallback(void *context, int param);

/// From now on SIGTERM and SIGINT ask for an orderly shutdown.
void installExitHandler();
bool isExitRequested();

} // namespace velmo

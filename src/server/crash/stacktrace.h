#pragma once

#include <pthread.h>
#include <ucontext.h>

#include <string>

/// Turns a fault into a stack trace in the log and in /tmp/server_bt.THREAD, then sends the process SIGTERM.
/// A fault of the main thread ends the process; any other thread is parked, so that the rest can shut down.
class StackTrace {
public:
    static void installCrashHandler();

    /// One line for each frame, the interrupted one first. Call it in the handler that got the context.
    static std::string dumpStack(ucontext_t *context);

    /// True for a thread that has faulted: it will never end, so it must not be joined.
    static bool isParked(pthread_t thread);
};

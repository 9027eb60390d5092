#pragma once

#include <QString>

#include <ucontext.h>

namespace velmo {

/// Turns a crash into a report, and writes the stacks of all threads on request.
///
/// A crash leaves /tmp/bt.THREAD and /tmp/maps.PROCESS and ends the process by SIGTERM; SIGUSR2 leaves
/// /tmp/threadlist.THREAD.TIME and the process goes on. Threads are asked for their stacks by SIGUSR1,
/// so every blocking system call of the program may end with EINTR. Of each kind, the next start keeps the
/// five newest.
class StackTrace {
public:
    /// Call it once, from the main thread, before all else.
    static void installCrashHandler();

    /// The calling thread's stack, a line for each frame, from the context's place when one is given.
    static QString dumpStack(ucontext_t *context);
    static void print();

    /// Asks for a thread list and gives it two seconds.
    static void createStacktraceFile();
};

} // namespace velmo

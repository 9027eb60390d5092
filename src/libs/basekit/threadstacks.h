#pragma once

#include <callstack/callstack.h>

#include <sys/types.h>

namespace velmo {

/// The stacks of a process's other threads at one moment. It takes no memory from the heap while it
/// collects them, since any of them may be stuck inside the allocator. One collector at a time.
class ThreadStacks {
public:
    /// Makes every thread answer SIGUSR1 with its stack.
    static void installCaptureHandler();

    /// Asks all threads but the calling one and the one named; those that take over 500 ms are left out.
    void collect(pid_t except);
    void clear() { m_count = 0; }

    /// Writes a section for each thread, by ascending id.
    void write(int file, CallStack::Names names) const;

private:
    struct Thread {
        pid_t id = 0;
        CallStack stack;
    };

    static constexpr int capacity = 256;

    Thread m_threads[capacity];
    int m_count = 0;
};

} // namespace velmo

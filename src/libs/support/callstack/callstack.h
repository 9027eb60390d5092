#pragma once

#include <ucontext.h>

#include <string>

namespace velmo {

/// The code addresses of one thread's calls, innermost first. Nothing here takes memory from the heap
/// except for readable names, so it serves in a signal handler and when the heap is broken.
class CallStack {
public:
    enum Names { Mangled, Readable };

    /// The calling thread's stack; with a signal handler's context, from the interrupted place on, which is
    /// already noted when a broken stack makes this fault.
    /// The first call in a process loads a library: make one before any signal can come.
    void capture(ucontext_t *context);

    /// Writes a line for each frame to the file descriptor.
    void write(int file, Names names) const;
    /// The same lines, with readable names.
    std::string text() const;

    bool isEmpty() const { return m_count == 0; }

private:
    /// False when the unwinder can't step out of the last frame.
    bool addCallers();

    static constexpr int capacity = 128;

    void *m_frames[capacity] = {};
    int m_count = 0;
};

/// Lets handlers with SA_ONSTACK run on the calling thread, the main one, even when it has run out of stack.
void giveHandlersTheirOwnStack();

/// Of the reports in /tmp whose names begin so, keeps the five newest. Not for a signal handler.
void removeOldReports(const std::string &prefix);

/// printf to a file descriptor, without the heap or a lock; cut at 2000 bytes.
void writeFormatted(int file, const char *format, ...) __attribute__((format(printf, 2, 3)));

} // namespace velmo

/*
 * Collects the stacks of the process's threads one after another, by signal. The asking side puts
 * a thread id into g_asked and sends SIGUSR1; the handler in that thread claims the question,
 * captures into the shared answer and marks it as answered, and only then does the asker copy it.
 * The handler must be installed first, since an unhandled SIGUSR1 ends the process.
 */
#include "threadstacks.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <dirent.h>
#include <fcntl.h>
#include <thread>
#include <unistd.h>

namespace velmo {
namespace {

using namespace std::chrono_literals;

/// The one question that is open: the id of the thread that is asked, or one of these.
enum : pid_t { Nobody = 0, Answering = -1, Answered = -2 };
std::atomic<pid_t> g_asked{Nobody};
CallStack g_answer;

void captureHandler(int, siginfo_t *, void *context)
{
    const int savedErrno = errno;
    pid_t self = gettid();
    // Succeeds only in the thread that is asked, so a late signal leaves the answer alone.
    // Claiming comes before capturing, so that no new question can start while the stack is being
    // written.
    if (g_asked.compare_exchange_strong(self, Answering)) {
        g_answer.capture(static_cast<ucontext_t *>(context));
        g_asked = Answered;
    }
    errno = savedErrno;
}

bool ask(pid_t thread, CallStack &stack)
{
    // A thread that began its answer too late for the last question may still be at it.
    if (pid_t last = g_asked; last == Answering || !g_asked.compare_exchange_strong(last, thread))
        return false;
    // Fails when the thread has ended since it was listed. Its id then stays in g_asked until the
    // next question replaces it.
    if (tgkill(getpid(), thread, SIGUSR1) != 0) {
        writeFormatted(STDOUT_FILENO, "error in kill - %s", strerrordesc_np(errno));
        return false;
    }
    const auto deadline = std::chrono::steady_clock::now() + 500ms;
    while (g_asked != Answered) {
        if (std::chrono::steady_clock::now() > deadline)
            return false;
        std::this_thread::sleep_for(100us);
    }
    stack = g_answer;
    return true;
}

/// Reads /proc/self/task without opendir, which allocates.
int listThreads(pid_t *ids, int capacity)
{
    const int folder = open("/proc/self/task", O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    int count = 0;
    alignas(dirent64) char buffer[4096];
    for (ssize_t size; (size = getdents64(folder, buffer, sizeof buffer)) > 0;) {
        for (ssize_t offset = 0; offset < size;) {
            const auto *entry = reinterpret_cast<const dirent64 *>(buffer + offset);
            offset += entry->d_reclen;
            // The entries "." and ".." give 0 and are passed over.
            if (const pid_t id = std::atoi(entry->d_name); id > 0 && count < capacity)
                ids[count++] = id;
        }
    }
    close(folder);
    std::sort(ids, ids + count);
    return count;
}

} // namespace

void ThreadStacks::installCaptureHandler()
{
    struct sigaction action = {};
    action.sa_sigaction = captureHandler;
    action.sa_flags = SA_SIGINFO | SA_RESTART;
    sigaction(SIGUSR1, &action, nullptr);
}

void ThreadStacks::collect(pid_t except)
{
    pid_t ids[capacity];
    const int count = listThreads(ids, capacity);
    m_count = 0;
    for (int index = 0; index < count; ++index) {
        const pid_t id = ids[index];
        // The count rises only after an answer, so a thread that fails to give one leaves its slot
        // to the next.
        if (id != except && id != gettid() && ask(id, m_threads[m_count].stack))
            m_threads[m_count++].id = id;
    }
}

void ThreadStacks::write(int file, CallStack::Names names) const
{
    for (int index = 0; index < m_count; ++index) {
        writeFormatted(file, "\nThread %d:\n", m_threads[index].id);
        m_threads[index].stack.write(file, names);
    }
}

} // namespace velmo

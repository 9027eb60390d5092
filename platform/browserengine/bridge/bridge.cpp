/*
 * Listens on an abstract socket with a random name and keeps one Link per web process, found by
 * process id. accept() takes the id from the kernel's peer credentials, and drops whoever isn't a
 * child of this process or has a link already. A timer compares memory use with the limit. Ending
 * a process just sends SIGKILL; its entry in m_links goes later, when its link breaks and calls
 * back.
 */
#include "bridge/bridge.h"

#include "base/files.h"

#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

namespace velmo::web {

namespace {

constexpr std::chrono::milliseconds timeToUnload(300);

/// How long the socket rests when nobody can be let in.
constexpr std::chrono::milliseconds restPeriod(100);

/// WebKit's own check is costly, and waits for the page's script to end.
constexpr std::chrono::milliseconds memoryCheckInterval(500);

/// What is resident and not a file's.
size_t ownMegabytes(pid_t process)
{
    // Both counts are in pages, and stay 0 when the process is gone. With pages of 4096 bytes,
    // 200000 resident and 50000 shared give 585 MB.
    size_t resident = 0, shared = 0;
    std::sscanf(readFile("/proc/" + std::to_string(process) + "/statm").c_str(), "%*u %zu %zu", &resident,
                &shared);
    return (resident - shared) * getpagesize() >> 20;
}

bool isOwnChild(pid_t process)
{
    siginfo_t status;
    // waitid() answers 0 for a running child as well as for one that has exited, and fails for a
    // process that is no child. WNOWAIT leaves an exited child to be collected elsewhere. Ids of 0
    // and below are kept out because kill() takes them for groups.
    return process > 0 && waitid(P_PID, process, &status, WEXITED | WNOHANG | WNOWAIT) == 0;
}

void end(pid_t process)
{
    if (isOwnChild(process))
        kill(process, SIGKILL);
}

/// 0 while there is none.
pid_t findNetworkProcess()
{
    std::error_code error;
    for (const auto &entry : std::filesystem::directory_iterator("/proc", error)) {
        // Names that aren't numbers give 0, which isOwnChild() refuses.
        const pid_t process = std::atoi(entry.path().filename().c_str());
        // The kernel cuts this name to 15 characters and ends it with a newline.
        if (isOwnChild(process) && readFile(entry.path() / "comm") == "WPENetworkProce\n")
            return process;
    }
    return 0;
}

} // namespace

Bridge::Bridge(LinkOwner &owner)
    : m_owner(owner),
      m_name("browserengine-" + takeText(g_uuid_string_random())),
      m_socket(socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0))
{
    const sockaddr_un address = abstractAddress(m_name);
    // When either call fails there is no watch, and isListening() stays false.
    if (bind(m_socket, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0 &&
        listen(m_socket, SOMAXCONN) == 0)
        watch();
    else
        logLine(std::string("Can't listen for web processes: ") + g_strerror(errno));
    m_memoryCheck.every(memoryCheckInterval, [this] { checkMemory(); });
}

Bridge::~Bridge()
{
    // Needs m_links, whose entries are destroyed after this body has run.
    endPages();
    m_incoming.stop();
    close(m_socket);
}

void Bridge::dismiss(int window)
{
    for (auto &[id, process] : m_links) {
        // The timer lives in the process's entry, so a process that goes by itself in time takes
        // its own ending with it.
        if (process.link->window() == window)
            process.dismissal.after(timeToUnload, [id = id] { end(id); });
    }
}

void Bridge::endPages()
{
    for (const auto &entry : m_links)
        end(entry.first);
}

void Bridge::checkMemory()
{
    for (const auto &entry : m_links) {
        if (ownMegabytes(entry.first) > memoryLimitMb) {
            logLine("The page has taken too much memory, and is ended");
            end(entry.first);
        }
    }
    checkNetworkProcess();
}

/// It holds the files that pages make up, and their cookies. A page that filled it would only fill the next
/// one.
void Bridge::checkNetworkProcess()
{
    // The id is kept for as long as it is a child's, which spares a walk through /proc at each
    // check.
    if (!isOwnChild(m_networkProcess))
        m_networkProcess = findNetworkProcess();
    if (!m_networkProcess || ownMegabytes(m_networkProcess) <= memoryLimitMb)
        return;
    logLine("The page has filled the network process, and is ended with it");
    endPages();
    end(m_networkProcess);
    siginfo_t status;
    // Waits until the process is really dead before the owner hears of it, and leaves its exit
    // status to be collected.
    waitid(P_PID, m_networkProcess, &status, WEXITED | WNOWAIT);
    m_owner.networkProcessEnded();
}

void Bridge::watch()
{
    m_incoming.watch(m_socket, G_IO_IN, [this] { accept(); });
}

void Bridge::accept()
{
    // The connection itself is a blocking one; Channel passes MSG_DONTWAIT with its calls instead.
    const int connection = accept4(m_socket, nullptr, nullptr, SOCK_CLOEXEC);
    if (connection < 0) {
        // Without free descriptors the socket stays readable.
        m_incoming.after(restPeriod, [this] { watch(); });
        return;
    }
    ucred peer = {};
    socklen_t size = sizeof peer;
    getsockopt(connection, SOL_SOCKET, SO_PEERCRED, &peer, &size);
    if (!isOwnChild(peer.pid) || m_links.count(peer.pid)) {
        close(connection);
        return;
    }
    // The link runs this callback when its channel breaks, and is destroyed by it. The process may
    // still be alive then, for instance after sending a malformed message, and is therefore ended
    // first.
    m_links[peer.pid].link = std::make_unique<Link>(connection, m_owner, [this, id = peer.pid] {
        end(id);
        m_links.erase(id);
    });
}

} // namespace velmo::web

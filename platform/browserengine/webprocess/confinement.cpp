// Preloaded into the host's children. It ties a web process to the host's life and, where the kernel has
// Landlock, keeps it from the box's files. The network process is kept from them too, since it reads whatever
// a web process asks for. A web process has no rights of root's, no way of its own into the network or to the
// board, no children and no power over other processes. All that has to happen before the process has a
// second thread, which is too early for the extension.

#include "webprocess/confinement.h"

#include <fcntl.h>
#include <linux/capability.h>
#include <linux/landlock.h>
#include <seccomp.h>
#include <sys/ioctl.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstdint>
#include <cstdlib>
#include <sstream>
#include <vector>

using namespace velmo::web;

namespace {

/// As in Landlock's version 6, which is newer than Debian's headers.
struct Rights {
    uint64_t files, network, scopes;
};
constexpr int signalScopeVersion = 6;
constexpr uint64_t signalScope = 1 << 1;
/// Version 1 knows what comes before REFER, version 2 has added that, and version 3 this.
constexpr uint64_t truncating = LANDLOCK_ACCESS_FS_REFER << 1;

constexpr uint64_t reading = LANDLOCK_ACCESS_FS_READ_FILE | LANDLOCK_ACCESS_FS_READ_DIR;
constexpr uint64_t writing = ~uint64_t(LANDLOCK_ACCESS_FS_EXECUTE);
constexpr uint64_t ofFiles = LANDLOCK_ACCESS_FS_READ_FILE | LANDLOCK_ACCESS_FS_WRITE_FILE | truncating;

constexpr struct {
    const char *path;
    uint64_t access;
} sharedPaths[] = {
    {"/usr", reading},           {"/etc/ld.so.cache", reading},
    {"/etc/localtime", reading}, {"/etc/ssl/certs", reading},
    {"/sys", reading},           {"/dev/urandom", reading},
    {"/dev/null", writing},      {"/dev/shm", writing},
};
constexpr const char *webPaths[] = {"/etc/fonts", "/var/cache/fontconfig", "/proc"};
constexpr const char *networkPaths[] = {
    "/etc/gai.conf",  "/etc/host.conf", "/etc/hosts",       "/etc/nsswitch.conf",
    "/etc/protocols", "/etc/services",  "/etc/resolv.conf", "/proc/self",
};

/// What the process may do from now on, as soon as raise() is called.
class Wall {
public:
    Wall()
    {
        const long version =
            syscall(SYS_landlock_create_ruleset, nullptr, 0, LANDLOCK_CREATE_RULESET_VERSION);
        m_handled.files = (uint64_t(LANDLOCK_ACCESS_FS_MAKE_SYM) << std::clamp(version, 1L, 3L)) - 1;
        m_handled.scopes = version >= signalScopeVersion ? signalScope : 0;
        m_ruleset = int(syscall(SYS_landlock_create_ruleset, &m_handled, sizeof m_handled, 0));
        for (const auto &[path, access] : sharedPaths)
            allow(path, access);
    }

    void allow(const char *path, uint64_t access) const
    {
        const int file = path ? open(path, O_PATH | O_CLOEXEC) : -1;
        if (struct stat status; fstat(file, &status) == 0) {
            const uint64_t possible = S_ISDIR(status.st_mode) ? m_handled.files : m_handled.files & ofFiles;
            const landlock_path_beneath_attr rule = {access & possible, file};
            syscall(SYS_landlock_add_rule, m_ruleset, LANDLOCK_RULE_PATH_BENEATH, &rule, 0);
            close(file);
        }
    }

    void raise() const
    {
        prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0);
        syscall(SYS_landlock_restrict_self, m_ruleset, 0);
        close(m_ruleset);
    }

private:
    Rights m_handled = {};
    int m_ruleset = -1;
};

/// Root could pass for another process, and from a root folder of its own for another socket.
void dropCapabilities()
{
    __user_cap_header_struct header = {_LINUX_CAPABILITY_VERSION_3, 0};
    const __user_cap_data_struct none[_LINUX_CAPABILITY_U32S_3] = {};
    syscall(SYS_capset, &header, none);
}

/// Of such an argument the kernel reads only the lower half.
scmp_arg_cmp equals(unsigned argument, uint32_t value, uint32_t mask = UINT32_MAX)
{
    return {argument, SCMP_CMP_MASKED_EQ, mask, value};
}

scmp_arg_cmp differs(unsigned argument, uint32_t value)
{
    return {argument, SCMP_CMP_NE, value, 0};
}

/// What Landlock leaves open, or closes only in its later versions.
void refuseSystemCalls()
{
    const auto self = uint32_t(getpid());
    constexpr uint32_t socketTypes = 0xf;
    const struct {
        int call;
        std::vector<scmp_arg_cmp> conditions = {};
        int error = EPERM;
    } refused[] = {
        {SCMP_SYS(execve)},
        {SCMP_SYS(execveat)},
        {SCMP_SYS(unshare)},
        {SCMP_SYS(setns)},
        {SCMP_SYS(chroot)},
        {SCMP_SYS(io_uring_setup)},

        // Pages reach the network through the network process. What a web process could reach by itself are
        // the ports that steer the box; and the board, at a socket of this type.
        {SCMP_SYS(socket), {differs(0, AF_UNIX)}, EACCES},
        {SCMP_SYS(socket), {equals(1, SOCK_SEQPACKET, socketTypes)}, EACCES},

        // Neither a child nor the process itself may outlive the host. Threads are made by clone(), since a
        // filter can't see the flags of clone3().
        {SCMP_SYS(fork)},
        {SCMP_SYS(vfork)},
        {SCMP_SYS(clone), {equals(0, 0, CLONE_THREAD)}},
        {SCMP_SYS(clone3), {}, ENOSYS},
        {SCMP_SYS(prctl), {equals(0, PR_SET_PDEATHSIG)}},

        // Other processes get no signals, not even as the owners of a file, and no limits.
        {SCMP_SYS(kill), {differs(0, self)}},
        {SCMP_SYS(tgkill), {differs(0, self)}},
        {SCMP_SYS(tkill)},
        {SCMP_SYS(rt_sigqueueinfo)},
        {SCMP_SYS(rt_tgsigqueueinfo)},
        {SCMP_SYS(pidfd_send_signal)},
        {SCMP_SYS(fcntl), {equals(1, F_SETOWN)}},
        {SCMP_SYS(fcntl), {equals(1, F_SETOWN_EX)}},
        {SCMP_SYS(ioctl), {equals(1, FIOSETOWN)}},
        {SCMP_SYS(ioctl), {equals(1, SIOCSPGRP)}},
        {SCMP_SYS(prlimit64), {differs(0, 0)}},
    };
    const scmp_filter_ctx filter = seccomp_init(SCMP_ACT_ALLOW);
    for (const auto &[call, conditions, error] : refused)
        seccomp_rule_add_array(filter, SCMP_ACT_ERRNO(uint32_t(error)), call, unsigned(conditions.size()),
                               conditions.data());
    seccomp_load(filter);
    seccomp_release(filter);
}

void confineWebProcess()
{
    // A page that loops never notices that its host has gone.
    prctl(PR_SET_PDEATHSIG, SIGKILL);

    const Wall wall;
    for (const char *path : webPaths)
        wall.allow(path, reading);
    const char *list = std::getenv(readablePathsVariable);
    std::istringstream lines(list ? list : "");
    for (std::string path; std::getline(lines, path);)
        wall.allow(path.c_str(), reading);
    wall.allow(std::getenv(shadersVariable), writing);
    wall.raise();
    dropCapabilities();
    refuseSystemCalls();
}

void confineNetworkProcess()
{
    const Wall wall;
    for (const char *path : networkPaths)
        wall.allow(path, reading);
    wall.allow(std::getenv(storageVariable), writing);
    wall.raise();
    if (const char *storage = std::getenv(storageVariable))
        setenv("TMPDIR", (std::string(storage) + temporaryFolder).c_str(), true);
}

__attribute__((constructor)) void confine()
{
    const std::string_view name = program_invocation_short_name;
    if (name == "WPEWebProcess")
        confineWebProcess();
    else if (name == "WPENetworkProcess")
        confineNetworkProcess();
}

} // namespace

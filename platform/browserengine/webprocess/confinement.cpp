// Preloaded into the host's children. It ties a web process to the host's life and, where the kernel has
// Landlock, keeps it from the box's files and from signalling other processes. That has to happen before
// the process has a second thread, which is too early for the extension.

#include "webprocess/confinement.h"

#include <fcntl.h>
#include <linux/landlock.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstdint>
#include <cstdlib>
#include <sstream>

using namespace velmo::web;

namespace {

/// As in Landlock's version 6, which is newer than Debian's headers.
struct Ruleset {
    uint64_t files, network, scopes;
};
constexpr int signalScopeVersion = 6;
constexpr uint64_t signalScope = 1 << 1;

constexpr uint64_t everything = (LANDLOCK_ACCESS_FS_MAKE_SYM << 1) - 1;
constexpr uint64_t reading = LANDLOCK_ACCESS_FS_READ_FILE | LANDLOCK_ACCESS_FS_READ_DIR;
constexpr uint64_t writing = everything & ~LANDLOCK_ACCESS_FS_EXECUTE;
constexpr uint64_t ofFiles = LANDLOCK_ACCESS_FS_READ_FILE | LANDLOCK_ACCESS_FS_WRITE_FILE;

constexpr struct {
    const char *path;
    uint64_t access;
} systemPaths[] = {
    {"/usr", reading},           {"/etc/fonts", reading},     {"/etc/ld.so.cache", reading},
    {"/etc/localtime", reading}, {"/etc/ssl/certs", reading}, {"/var/cache/fontconfig", reading},
    {"/proc", reading},          {"/sys", reading},           {"/dev/urandom", reading},
    {"/dev/null", writing},      {"/dev/shm", writing},
};

void allow(int ruleset, const char *path, uint64_t access)
{
    const int file = open(path, O_PATH | O_CLOEXEC);
    if (struct stat status; fstat(file, &status) == 0) {
        const landlock_path_beneath_attr rule = {S_ISDIR(status.st_mode) ? access : access & ofFiles, file};
        syscall(SYS_landlock_add_rule, ruleset, LANDLOCK_RULE_PATH_BENEATH, &rule, 0);
        close(file);
    }
}

void allowListed(int ruleset, const char *variable, uint64_t access)
{
    const char *list = std::getenv(variable);
    std::istringstream lines(list ? list : "");
    for (std::string path; std::getline(lines, path);)
        allow(ruleset, path.c_str(), access);
}

__attribute__((constructor)) void confine()
{
    if (std::string_view(program_invocation_short_name) != "WPEWebProcess")
        return;
    // A page that loops never notices that its host has gone.
    prctl(PR_SET_PDEATHSIG, SIGKILL);

    const long version = syscall(SYS_landlock_create_ruleset, nullptr, 0, LANDLOCK_CREATE_RULESET_VERSION);
    const Ruleset handled = {everything, 0, version >= signalScopeVersion ? signalScope : 0};
    const int ruleset = int(syscall(SYS_landlock_create_ruleset, &handled, sizeof handled, 0));
    if (ruleset < 0)
        return;
    for (const auto &[path, access] : systemPaths)
        allow(ruleset, path, access);
    allowListed(ruleset, readablePathsVariable, reading);
    allowListed(ruleset, writablePathsVariable, writing);
    prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0);
    syscall(SYS_landlock_restrict_self, ruleset, 0);
    close(ruleset);
}

} // namespace

// Preloaded too. The network process may open none of the files that local pages are made of, so it asks the
// host for them, which knows the app that is showing.

#include "base/handover.h"
#include "webprocess/confinement.h"

#include <fcntl.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <cstdarg>
#include <cstdlib>

using namespace velmo::web;

namespace {

int borrow(const char *path)
{
    const char *lender = std::getenv(lenderVariable);
    int ends[2];
    if (!lender || socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends) != 0)
        return -1;
    const int socket = ::socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const sockaddr_un address = abstractAddress(lender);
    if (connect(socket, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0)
        handOver(socket, ends[1], path);
    close(socket);
    close(ends[1]);
    std::string answer;
    const int file = takeOver(ends[0], answer);
    close(ends[0]);
    return file;
}

} // namespace

/// Takes the place of the C library's, through which GIO reads files.
extern "C" int open64(const char *path, int flags, ...)
{
    va_list rest;
    va_start(rest, flags);
    const int file = int(syscall(SYS_openat, AT_FDCWD, path, flags, va_arg(rest, int)));
    va_end(rest);
    if (file >= 0 || errno != EACCES || (flags & O_ACCMODE) != O_RDONLY)
        return file;
    const int borrowed = borrow(path);
    errno = EACCES;
    return borrowed;
}

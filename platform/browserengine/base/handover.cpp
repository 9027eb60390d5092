/*
 * Passes an open descriptor along with a text, as SCM_RIGHTS data of a Unix socket message. Both
 * directions use a Parcel, which points into the caller's string, so that string must not be
 * resized before the system call is done. handOver() reports no errors; takeOver() shows them as
 * -1 and an empty text.
 */
#include "base/handover.h"

#include <climits>
#include <cstring>

namespace velmo::web {

namespace {

/// A message with room for one descriptor.
struct Parcel {
    explicit Parcel(std::string &text) : content{text.data(), text.size()} {}

    iovec content;
    // CMSG_LEN leaves no padding. With CMSG_SPACE, a 64-bit kernel would find room for a second
    // descriptor, which nobody would close.
    alignas(cmsghdr) char control[CMSG_LEN(sizeof(int))] = {};
    msghdr header = {nullptr, 0, &content, 1, control, sizeof control, 0};
};

} // namespace

sockaddr_un abstractAddress(const std::string &name)
{
    sockaddr_un address = {AF_UNIX, {}};
    // The leading zero byte marks the abstract namespace. Names are cut to 107 bytes, and the
    // zeros after them count as part of the name when the whole structure is passed.
    name.copy(address.sun_path + 1, sizeof address.sun_path - 1);
    return address;
}

void handOver(int socket, int descriptor, std::string text, int flags)
{
    Parcel parcel(text);
    cmsghdr *attached = CMSG_FIRSTHDR(&parcel.header);
    *attached = {CMSG_LEN(sizeof descriptor), SOL_SOCKET, SCM_RIGHTS};
    std::memcpy(CMSG_DATA(attached), &descriptor, sizeof descriptor);
    sendmsg(socket, &parcel.header, flags | MSG_NOSIGNAL);
}

int takeOver(int socket, std::string &text)
{
    text.resize(PATH_MAX);
    Parcel parcel(text);
    const ssize_t size = recvmsg(socket, &parcel.header, MSG_CMSG_CLOEXEC);
    text.resize(size > 0 ? size : 0);
    const cmsghdr *attached = CMSG_FIRSTHDR(&parcel.header);
    int descriptor = -1;
    if (size > 0 && attached && attached->cmsg_type == SCM_RIGHTS)
        std::memcpy(&descriptor, CMSG_DATA(attached), sizeof descriptor);
    return descriptor;
}

} // namespace velmo::web

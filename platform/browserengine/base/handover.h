#pragma once

/// Files that one process opens for another.

#include <sys/socket.h>
#include <sys/un.h>

#include <string>

namespace velmo::web {

/// The address of that name in the abstract namespace, which leaves no file behind.
sockaddr_un abstractAddress(const std::string &name);

/// Sends a text, which must not be empty, and with it a copy of the descriptor. Takes the flags of sendmsg.
void handOver(int socket, int descriptor, std::string text, int flags = 0);
/// Answers the descriptor, or -1 when the next message has none.
int takeOver(int socket, std::string &text);

} // namespace velmo::web

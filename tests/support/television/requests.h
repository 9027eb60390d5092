#pragma once

#include <QByteArray>

namespace velmo::test {

/// Sends `server` one datagram from a plain socket, and gives the whole datagram that it answers; nothing
/// when none came within 20 seconds.
QByteArray exchangeWithServer(const QByteArray &datagram);

/// The text of the reply to an action; `members` are further ones of the request, such as `"mode":"lr"`.
QByteArray askServer(const QByteArray &action, const QByteArray &members = {});

/// Whether the action succeeded.
bool tellServer(const QByteArray &action, const QByteArray &members);

} // namespace velmo::test

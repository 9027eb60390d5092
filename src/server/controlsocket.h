#pragma once

/// The UDP socket on 127.0.0.1:15900 through which the other programs send requests, and the Unix socket
/// through which the browser places the video window. Main thread only.

#include <nexus/bkni.h>

namespace velmo {

/// Each datagram that arrives sets the event.
bool openControlSocket(BKNI_EventHandle arrived);
void closeControlSocket();

bool isRequestWaiting();
/// Answers one datagram of each socket where one is waiting.
void serveRequest();

} // namespace velmo

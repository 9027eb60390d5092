#pragma once

#include <avahi-common/watch.h>

/// Lets Avahi wait for its sockets and time-outs in the Qt event loop of the thread that calls it.
const AvahiPoll *avahi_qt_poll_get();

#pragma once

#include <netapp/netapp.h>

namespace velmo::netapp {

/// The interface that really carries the box's traffic: the one with the default route, else the first with
/// an address.
struct RealInterface {
    static RealInterface read();

    bool connected = false;
    NETAPP_IP_SETTINGS settings{};
};

} // namespace velmo::netapp

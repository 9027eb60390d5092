#pragma once

/// Between the NetApp library's access points and those that the interface is shown.

#include "networkmanager.h"

#include <netapp/netapp.h>

namespace velmo {

NETAPP_WIFI_SECURITY toNetappSecurityType(NetworkManager::WirelessAuthType type);
NetworkManager::WirelessAuthType fromNetappSecurityType(NETAPP_WIFI_SECURITY security);

/// Sorted, without hidden networks, and with only the first radio of each network.
QVariantList listAccessPoints(const NETAPP_WIFI_AP_INFO *records, uint32_t count);
/// The stronger comes first; among equals, the one whose name sorts later.
bool lessThanAccessPoints(const QVariant &a, const QVariant &b);

} // namespace velmo

#pragma once

namespace velmo {

class NetworkManager;

/// Picks the network manager for this run of the program.
class NetworkManagerFactory {
public:
    /// A new manager, owned by the caller: the simulated one when an argument holds "--standalone".
    static NetworkManager *getNetworkManager();
};

} // namespace velmo

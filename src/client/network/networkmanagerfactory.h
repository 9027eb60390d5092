#pragma once

#include <memory>

namespace velmo {

class LocalSettings;
class NetworkManager;

/// Picks the network manager for this run of the program.
class NetworkManagerFactory {
public:
    /// The simulated one when an argument holds "--standalone".
    static std::unique_ptr<NetworkManager> getNetworkManager(LocalSettings &settings);
};

} // namespace velmo

#pragma once

#include <netapp/netapp.h>

#include <string>
#include <vector>

namespace velmo::netapp {

struct AccessPoint {
    std::string ssid;
    /// Empty for an open network.
    std::string password;
    /// From 0 to 4.
    int level = 4;
    bool hidden = false;
    bool off = false;
};

/// What the box's adapters find around them, kept in a file that only its owner can read.
struct Surroundings {
    static constexpr char folder[] = "/data/etc";

    /// Without the file there is a cable and no access point.
    static Surroundings read();
    /// Throws when it can't.
    void write() const;
    /// As JSON, without the passwords.
    std::string listAccessPoints() const;

    bool cable = true;
    std::vector<AccessPoint> accessPoints;
};

} // namespace velmo::netapp

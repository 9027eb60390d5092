#pragma once

#include <string>

struct _GSSDPResourceGroup;

namespace velmo::adapter {

/// Tells the network of a media server by SSDP, and answers searches for it. Needs GLib's main loop, which
/// Qt runs on the main thread.
class Announcer {
public:
    /// Throws a std::exception when it can't get on that interface.
    Announcer(const std::string &interface, const std::string &udn, const std::string &descriptionUrl);
    /// Says goodbye.
    ~Announcer();
    Announcer(const Announcer &) = delete;
    Announcer &operator=(const Announcer &) = delete;

private:
    _GSSDPResourceGroup *m_group;
};

} // namespace velmo::adapter

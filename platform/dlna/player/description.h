#pragma once

#include <bdlna/dmp.h>
#include <libgupnp/gupnp.h>

namespace velmo::bdlna {

/// What a server says of itself. A plain value.
struct Description {
    explicit Description(GUPnPDeviceInfo *device);

    /// Reads what GUPnP doesn't tell: all icons, and the name of a server that has come back under another.
    void readDocument(GBytes *document, const char *location);

    /// By the name within its type; null when there is none.
    const BUPnPService *service(const std::string &name) const;
    bool offers(const std::string &service, const std::string &action) const;

    BUPnPDeviceInfo info;
    std::string address;
    std::vector<BUPnPService> services;
};

BUPnPService describeService(const std::string &type, GUPnPServiceIntrospection *introspection);

} // namespace velmo::bdlna

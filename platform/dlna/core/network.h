#pragma once

#include "door.h"
#include "owners.h"

#include <bdlna/stack.h>
#include <libgupnp/gupnp.h>

#include <map>
#include <optional>

namespace velmo::bdlna {

/// What takes part in the network, once on each interface.
class Role {
public:
    virtual ~Role() = default;
    virtual void join(GUPnPContext *context) = 0;
    virtual void leave(GUPnPContext *context) = 0;
};

/// The interfaces on which the stack works, as they come and go. The one object lives on the kit's thread.
class Network {
public:
    static Network &instance();

    /// Set while the stack is initialised.
    std::optional<BDlna_OpenSettings> settings;

    void start();
    void stop();
    std::vector<std::string> interfaces() const;

    /// A role is borrowed until it is removed.
    void add(Role *role);
    void remove(Role *role);

private:
    /// Name and IPv4 address.
    using Interface = std::pair<std::string, std::string>;

    std::vector<Interface> usableInterfaces() const;
    void watchAddresses();
    void use(const std::vector<Interface> &wanted);
    void open(const Interface &interface);

    std::map<Interface, Ref<GUPnPContext>> m_contexts;
    std::map<GUPnPContext *, Door> m_doors;
    std::vector<Role *> m_roles;
    int m_netlink = -1;
    Source m_addressChanges;
};

} // namespace velmo::bdlna

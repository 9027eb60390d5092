/*
 * Announces a media server through GSSDP. The constructor fills a resource group and only then
 * makes it available; the destructor gives the group up.
 */
#include "announcer.h"

#include <libgssdp/gssdp.h>

#include <stdexcept>

namespace velmo::adapter {

Announcer::Announcer(const std::string &interface, const std::string &udn, const std::string &descriptionUrl)
{
    g_autoptr(GError) error = nullptr;
    GSSDPClient *client = gssdp_client_new_full(interface.c_str(), nullptr, 0, GSSDP_UDA_VERSION_1_0, &error);
    if (!client)
        throw std::runtime_error(error->message);
    m_group = gssdp_resource_group_new(client);
    // The group keeps its own reference to the client, so releasing the group later is enough.
    g_object_unref(client);

    for (const std::string &target :
         {std::string("urn:schemas-upnp-org:device:MediaServer:1"), std::string("upnp:rootdevice"), udn}) {
        // The device's UDN stands alone, other targets follow it, as in "uuid:1::upnp:rootdevice".
        const std::string name = target == udn ? udn : udn + "::" + target;
        gssdp_resource_group_add_resource_simple(m_group, target.c_str(), name.c_str(),
                                                 descriptionUrl.c_str());
    }
    gssdp_resource_group_set_available(m_group, true);
}

Announcer::~Announcer()
{
    g_object_unref(m_group);
}

} // namespace velmo::adapter

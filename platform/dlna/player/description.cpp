/*
 * Turns what a device says of itself into plain values that need no further request. The
 * constructor copies what GUPnP has parsed; readDocument() then takes the name and the icons from
 * the XML itself, and finds the right device there by the UDN that the constructor stored. The
 * services start out empty and are filled from outside with the results of describeService(),
 * after which service() and offers() can search them.
 */
#include "description.h"

#include "core/owners.h"
#include "core/xml.h"

#include <algorithm>

namespace velmo::bdlna {

namespace {

std::string textOf(const xmlNode *parent, const char *name)
{
    // A missing element, an empty one and one that doesn't begin with text all give an empty
    // string.
    const xmlNode *element = childNamed(parent, name);
    const xmlNode *text = element ? element->children : nullptr;
    return text && xmlNodeIsText(text) ? reinterpret_cast<const char *>(text->content) : "";
}

/// A device may stand inside another.
const xmlNode *deviceElement(const xmlNode *first, const std::string &udn)
{
    for (const xmlNode *node = first; node; node = node->next) {
        if (node->type != XML_ELEMENT_NODE)
            continue;
        if (textOf(node, "UDN") == udn)
            return node;
        if (const xmlNode *inner = deviceElement(node->children, udn))
            return inner;
    }
    return nullptr;
}

} // namespace

Description::Description(GUPnPDeviceInfo *device)
{
    info.friendlyName = take(gupnp_device_info_get_friendly_name(device));
    info.manufacturer = take(gupnp_device_info_get_manufacturer(device));
    info.manufacturerUrl = take(gupnp_device_info_get_manufacturer_url(device));
    info.modelDescription = take(gupnp_device_info_get_model_description(device));
    info.modelName = take(gupnp_device_info_get_model_name(device));
    info.modelNumber = take(gupnp_device_info_get_model_number(device));
    info.serialNumber = take(gupnp_device_info_get_serial_number(device));
    info.upc = take(gupnp_device_info_get_upc(device));
    info.udn = gupnp_device_info_get_udn(device);

    char *host = nullptr;
    // Only the host is asked for; a location that can't be parsed leaves it null.
    g_uri_split_network(gupnp_device_info_get_location(device), G_URI_FLAGS_NONE, nullptr, &host, nullptr,
                        nullptr);
    address = take(host);
}

void Description::readDocument(GBytes *document, const char *location)
{
    // The qualified name picks the textOf() for bytes, not the one for elements above.
    const XmlTree tree = parseXml(velmo::bdlna::textOf(document));
    const xmlNode *device = tree ? deviceElement(tree->children, info.udn) : nullptr;
    if (const std::string name = textOf(device, "friendlyName"); !name.empty())
        info.friendlyName = name;

    const xmlNode *list = childNamed(device, "iconList");
    // Cleared first, so that reading the document again doesn't double the icons.
    info.icons.clear();
    // Walks over all siblings after the first icon, whatever they are; what has no url is left
    // out.
    for (const xmlNode *icon = childNamed(list, "icon"); icon; icon = icon->next) {
        const auto number = [icon](const char *name) { return atoi(textOf(icon, name).c_str()); };
        if (const std::string url = textOf(icon, "url"); !url.empty())
            info.icons.push_back(
                {number("width"), number("height"), number("depth"),
                 take(g_uri_resolve_relative(location, url.c_str(), G_URI_FLAGS_ENCODED, nullptr)),
                 textOf(icon, "mimetype")});
    }
}

const BUPnPService *Description::service(const std::string &name) const
{
    for (const BUPnPService &candidate : services) {
        // The colons on both sides keep a name from matching within a longer one: "AVTransport"
        // finds ":service:AVTransport:1" but not ":service:AVTransport2:1". The version doesn't
        // matter.
        if (candidate.type.find(":service:" + name + ':') != std::string::npos)
            return &candidate;
    }
    return nullptr;
}

bool Description::offers(const std::string &name, const std::string &action) const
{
    const BUPnPService *found = service(name);
    return found && std::any_of(found->actions.begin(), found->actions.end(),
                                [&](const BUPnPAction &offered) { return offered.name == action; });
}

BUPnPService describeService(const std::string &type, GUPnPServiceIntrospection *introspection)
{
    BUPnPService service{type, {}};
    // The list belongs to the introspection, so nothing is freed here.
    for (auto *entry = gupnp_service_introspection_list_actions(introspection); entry; entry = entry->next) {
        const auto *described = static_cast<GUPnPServiceActionInfo *>(entry->data);
        // The action carries the type of its service, by which Server::invoke() finds where to
        // send it. The reference holds only until the next emplace_back().
        BUPnPAction &action = service.actions.emplace_back(BUPnPAction{described->name, {}, type});
        for (const GList *item = described->arguments; item; item = item->next) {
            const auto *argument = static_cast<GUPnPServiceActionArgInfo *>(item->data);
            action.arguments.push_back(
                {argument->name, argument->direction == GUPNP_SERVICE_ACTION_ARG_DIRECTION_OUT, {}});
        }
    }
    return service;
}

} // namespace velmo::bdlna

/*
 * Builds the renderer's XML by joining strings from the inside out. Plain values enter through
 * text(), which escapes them, and element() wraps what is XML already. The device and service
 * descriptions also get a common root with a version from document(); the event has a root of its
 * own.
 */
#include "documents.h"

#include "core/owners.h"

namespace velmo::bdlna {

namespace {

// Neither content nor attributes are escaped here, so both must be well-formed already. Content
// that came through text() must not be escaped again.
std::string element(const std::string &name, const std::string &content, const std::string &attributes = {})
{
    return '<' + name + (attributes.empty() ? "" : ' ' + attributes) + '>' + content + "</" + name + '>';
}

/// Nothing for no content.
std::string optional(const std::string &name, const std::string &content)
{
    return content.empty() ? "" : element(name, content);
}

// An empty value leaves out the whole element: a device without a UPC has no UPC element, rather
// than an empty one.
std::string text(const std::string &name, const std::string &value)
{
    return optional(name, escaped(value));
}

// The kind ends up in the namespace: "device" gives urn:schemas-upnp-org:device-1-0.
std::string document(const std::string &root, const std::string &kind, const std::string &content)
{
    return "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n" +
           element(root, element("specVersion", text("major", "1") + text("minor", "0")) + content,
                   "xmlns=\"urn:schemas-upnp-org:" + kind + "-1-0\"");
}

std::string arguments(const std::vector<Argument> &list, const char *direction)
{
    std::string xml;
    for (const Argument &argument : list)
        xml += element("argument", text("name", argument.name) + text("direction", direction) +
                                       text("relatedStateVariable", argument.variable));
    return xml;
}

} // namespace

std::string deviceDescription(const BUPnPDeviceInfo &info, const std::vector<const Service *> &services)
{
    std::string icons;
    for (const BUPnPIconInfo &icon : info.icons)
        icons += element("icon", text("mimetype", icon.mimeType) + text("width", std::to_string(icon.width)) +
                                     text("height", std::to_string(icon.height)) +
                                     text("depth", std::to_string(icon.depth)) + text("url", icon.url));
    std::string list;
    for (const Service *service : services) {
        // A service named "X" gets "/X.xml", "/X/control" and "/X/events". The first must match
        // the file name that the renderer writes into its folder.
        const std::string path = std::string("/") + service->name;
        list +=
            element("service", text("serviceType", service->type) + text("serviceId", service->id) +
                                   text("SCPDURL", path + ".xml") + text("controlURL", path + "/control") +
                                   text("eventSubURL", path + "/events"));
    }
    // Without icons there is no iconList, but serviceList is written even when it is empty.
    return document(
        "root", "device",
        element("device",
                text("deviceType", "urn:schemas-upnp-org:device:MediaRenderer:1") +
                    text("friendlyName", info.friendlyName) + text("manufacturer", info.manufacturer) +
                    text("manufacturerURL", info.manufacturerUrl) +
                    text("modelDescription", info.modelDescription) + text("modelName", info.modelName) +
                    text("modelNumber", info.modelNumber) + text("serialNumber", info.serialNumber) +
                    text("UDN", info.udn) + text("UPC", info.upc) +
                    element("dlna:X_DLNADOC", "DMR-1.50", "xmlns:dlna=\"urn:schemas-dlna-org:device-1-0\"") +
                    optional("iconList", icons) + element("serviceList", list)));
}

std::string serviceDescription(const Service &service)
{
    std::string actions;
    // An action with neither inputs nor outputs gets no argumentList. Inputs are listed before
    // outputs.
    for (const Action &action : service.actions)
        actions += element("action", text("name", action.name) +
                                         optional("argumentList",
                                                  arguments(action.in, "in") + arguments(action.out, "out")));
    std::string variables;
    for (const Variable &variable : service.variables) {
        std::string allowed;
        for (const char *value : variable.allowed)
            allowed += text("allowedValue", value);
        // The attribute is written both ways, because UPnP takes a variable without it as evented.
        variables += element("stateVariable",
                             text("name", variable.name) + text("dataType", variable.type) +
                                 optional("allowedValueList", allowed),
                             variable.isEvented ? "sendEvents=\"yes\"" : "sendEvents=\"no\"");
    }
    return document("scpd", "service",
                    optional("actionList", actions) + element("serviceStateTable", variables));
}

// Every name in the service's lastChange must be a key of `variables`, as at() throws for one that
// is missing. A service with an empty lastChange reads none and gives an event without changes.
// Each value sits in a "val" attribute, under instance 0, the only one there is.
std::string lastChangeEvent(const Service &service, const Values &variables)
{
    std::string changes;
    for (const char *name : service.lastChange)
        changes += std::string("<") + name + " val=\"" + escaped(variables.at(name)) + "\"/>";
    return element("Event", element("InstanceID", changes, "val=\"0\""),
                   std::string("xmlns=\"") + service.eventNamespace + '"');
}

} // namespace velmo::bdlna

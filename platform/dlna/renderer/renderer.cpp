/*
 * Offers one device on every network interface and turns its action calls into work on the
 * MediaInterface. The constructor writes the descriptions that join() has GUPnP read and publish.
 * Calls arrive at onAction(), which finds the service by its type and leaves the rest to answer().
 * Changes of the transport come back through `changed` to sendEvents(), which notifies on all
 * interfaces.
 */
#include "renderer.h"

#include "core/xml.h"
#include "documents.h"

#include <libsoup/soup.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <utility>

namespace velmo::bdlna {

namespace {

constexpr char descriptionFile[] = "description.xml";
/// Between two of the dozen packets of an announcement.
constexpr int messageDelayMs = 10;

/// GUPnP would never free the tree of such a call, which can take thirty times the room of the text.
void refuseCallWithoutAction(SoupServerMessage *message)
{
    const char *call =
        soup_message_headers_get_one(soup_server_message_get_request_headers(message), "SOAPAction");
    // A request without a "#" in this header, such as one for a description, gives an empty name
    // and passes untouched.
    const std::string_view name = call && std::strchr(call, '#') ? std::strchr(call, '#') + 1 : "";
    // One that was too long has its answer.
    if (name.empty() || soup_server_message_get_status(message) != SOUP_STATUS_NONE)
        return;
    const SoupMessageBody *body = soup_server_message_get_request_body(message);
    const XmlTree tree = parseXml({body->data, size_t(body->length)});
    const auto *document = reinterpret_cast<const xmlNode *>(tree.get());
    // The header's value is usually quoted, so the name still ends in a quote: Play" is cut to
    // Play. Without a quote, rfind gives npos and the whole name stays. A body that doesn't parse
    // is not refused here.
    if (tree &&
        !childNamed(childNamed(childNamed(document, "Envelope"), "Body"), name.substr(0, name.rfind('"'))))
        soup_server_message_set_status(message, SOUP_STATUS_PRECONDITION_FAILED, nullptr);
}

} // namespace

Renderer::Renderer(const BDlna_DmrSettings &settings) : m_settings(settings)
{
    for (const Service &service : rendererServices())
        m_services.push_back(&service);
    // This service is described like the others, but join() connects no handlers for it.
    if (settings.dial)
        m_services.push_back(&dialService());

    // GUPnP serves all that the folder holds.
    std::error_code ignored;
    // What an earlier run left would be served too, so the folder is made anew; its parent must
    // exist. Errors show up later, when join() finds no description.
    std::filesystem::remove_all(settings.folder, ignored);
    std::filesystem::create_directory(settings.folder, ignored);
    // The stream is a temporary, so the file is closed at the end of the statement, well before
    // GUPnP reads it.
    std::ofstream(settings.folder + '/' + descriptionFile)
        << deviceDescription(settings.deviceInfo, m_services);
    for (const Service *service : m_services)
        std::ofstream(settings.folder + '/' + service->name + ".xml") << serviceDescription(*service);
    // The callback holds a bare `this`, so the destructor has to clear it.
    if (const auto interface = MediaInterface::of(settings.mmi))
        interface->changed = [this] { sendEvents(); };
}

Renderer::~Renderer()
{
    // A change that is already posted then finds `changed` empty and does nothing.
    if (const auto interface = MediaInterface::of(m_settings.mmi))
        interface->changed = nullptr;
    std::error_code ignored;
    std::filesystem::remove_all(m_settings.folder, ignored);
}

void Renderer::join(GUPnPContext *context)
{
    g_autoptr(GError) error = nullptr;
    GUPnPRootDevice *device =
        gupnp_root_device_new(context, descriptionFile, m_settings.folder.c_str(), &error);
    if (!device) {
        g_warning("cannot announce the renderer: %s", error->message);
        return;
    }
    // Entered only once the device exists, so leave() has nothing to undo after a failure.
    Interface &interface = m_interfaces[context];
    interface.device.reset(device);
    for (const Service &service : rendererServices()) {
        // GUPnP hands over a reference of its own, which the Ref below takes.
        auto *source = GUPNP_SERVICE(gupnp_device_info_get_service(GUPNP_DEVICE_INFO(device), service.type));
        interface.services[&service].reset(source);
        for (const Action &action : service.actions) {
            const std::string signal = std::string("action-invoked::") + action.name;
            // Swapped, so `this` comes first and the service last in the handlers' parameters. The
            // signal's detail limits it to actions that the service lists.
            g_signal_connect_swapped(source, signal.c_str(), G_CALLBACK(onAction), this);
        }
        g_signal_connect_swapped(source, "query-variable", G_CALLBACK(onQuery), this);
    }
    for (const BUPnPIconInfo &icon : m_settings.deviceInfo.icons)
        gupnp_context_host_path(context, icon.url.c_str(), icon.url.c_str());
    SoupServer *server = gupnp_context_get_server(context);
    g_signal_connect_swapped(server, "request-read", G_CALLBACK(onRequest), this);
    g_signal_connect_swapped(server, "request-finished", G_CALLBACK(onAnswered), this);

    gssdp_resource_group_set_message_delay(gupnp_root_device_get_ssdp_resource_group(device), messageDelayMs);
    // Last, so that the handlers are in place before a controller hears of the device.
    gupnp_root_device_set_available(device, true);
}

void Renderer::leave(GUPnPContext *context)
{
    // The entry is out of the map, but `left` keeps the device and its services until the end of
    // this function.
    const auto left = m_interfaces.extract(context);
    if (!left)
        return;
    for (const auto &[service, source] : left.mapped().services)
        g_signal_handlers_disconnect_by_data(source.get(), this);
    // The server belongs to the context and can outlive this device, so handlers left on it would
    // call a renderer that may be gone.
    g_signal_handlers_disconnect_by_data(gupnp_context_get_server(context), this);
    for (const BUPnPIconInfo &icon : m_settings.deviceInfo.icons)
        gupnp_context_unhost_path(context, icon.url.c_str());
}

void Renderer::onRequest(Renderer *self, SoupServerMessage *message)
{
    refuseCallWithoutAction(message);
    self->m_subscriptions.check(message);
    if (!self->m_settings.dial ||
        !g_str_has_suffix(g_uri_get_path(soup_server_message_get_uri(message)), ".xml"))
        return;
    const BUPnPDeviceInfo &info = self->m_settings.deviceInfo;
    // Uses the address at which the request came in, so each interface names its own. Nothing is
    // put between port and path: 8080 and "/apps" give ":8080/apps", so the path must bring its
    // slash.
    const std::string url = "http://" + addressOf(soup_server_message_get_local_address(message)) + ':' +
                            std::to_string(info.dialServicePort) + info.dialServiceUrl;
    soup_message_headers_replace(soup_server_message_get_response_headers(message), "Application-URL",
                                 url.c_str());
}

void Renderer::onAnswered(Renderer *self, SoupServerMessage *message)
{
    self->m_subscriptions.noteAnswer(message);
}

const Service &Renderer::serviceOf(GUPnPService *source) const
{
    const std::string_view type = gupnp_service_info_get_service_type(GUPNP_SERVICE_INFO(source));
    // There must be a match, since the end is not checked. It holds because join() takes its
    // sources from the types of rendererServices(), which are all in m_services.
    return **std::find_if(m_services.begin(), m_services.end(),
                          [&](const Service *service) { return service->type == type; });
}

void Renderer::onAction(Renderer *self, GUPnPServiceAction *call, GUPnPService *source)
{
    // Code 0 means success. The call is finished here and nowhere else, so answer() must not
    // finish it itself.
    if (const Fault fault = self->answer(self->serviceOf(source), call); fault.code)
        gupnp_service_action_return_error(call, fault.code, fault.description);
    else
        gupnp_service_action_return_success(call);
}

Fault Renderer::answer(const Service &service, GUPnPServiceAction *call)
{
    const std::string_view name = gupnp_service_action_get_name(call);
    // Found for sure, as join() connects only the names in this list.
    const auto action = std::find_if(service.actions.begin(), service.actions.end(),
                                     [&](const Action &offered) { return offered.name == name; });
    const auto interface = MediaInterface::of(m_settings.mmi);
    if (!interface)
        return {GUPNP_CONTROL_ERROR_ACTION_FAILED, "Action Failed"};

    Values in;
    for (const Argument &argument : action->in) {
        char *value = nullptr;
        gupnp_service_action_get(call, argument.name, G_TYPE_STRING, &value, nullptr);
        in[argument.name] = take(value);
    }
    // The first argument of every action names the instance.
    if (!in.empty() && in[action->in[0].name] != "0")
        return service.unknownInstance;
    // Such an action gets the inputs but not the call, so it gives back no output arguments. The
    // others only read: each output is filled from its state variable.
    if (action->perform)
        return action->perform(*interface, in);

    Values values = variables();
    for (const Argument &argument : action->out)
        gupnp_service_action_set(call, argument.name, G_TYPE_STRING, values[argument.variable].c_str(),
                                 nullptr);
    return {};
}

void Renderer::onQuery(Renderer *self, const char *variable, GValue *value, GUPnPService *source)
{
    Values values = self->variables();
    // LastChange is put together on demand. With the interface gone there are no values, and
    // lastChangeEvent() would throw.
    if (!values.empty())
        values["LastChange"] = lastChangeEvent(self->serviceOf(source), values);
    g_value_set_string(g_value_init(value, G_TYPE_STRING), values[variable].c_str());
}

Values Renderer::variables() const
{
    const auto interface = MediaInterface::of(m_settings.mmi);
    return interface ? readVariables(*interface, m_settings.protocolInfo) : Values();
}

void Renderer::sendEvents()
{
    const Values values = variables();
    for (const Service *service : m_services) {
        const std::string event = lastChangeEvent(*service, values);
        // The exchange stores the new event and gives back the previous one: a, a, b sends two.
        // Services without lastChange must be skipped before at(), which throws for a service that
        // join() hasn't entered.
        if (service->lastChange.empty() || std::exchange(m_lastEvents[service], event) == event)
            continue;
        for (const auto &[context, interface] : m_interfaces)
            gupnp_service_notify(interface.services.at(service).get(), "LastChange", G_TYPE_STRING,
                                 event.c_str(), nullptr);
    }
}

} // namespace velmo::bdlna

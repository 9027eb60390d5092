/*
 * Declares the role that publishes the renderer. Its static functions are signal handlers that get
 * the object as their first argument; join() connects them and leave() takes them off.
 */
#pragma once

#include "core/network.h"
#include "services.h"
#include "subscriptions.h"

namespace velmo::bdlna {

/// The renderer's device on every interface: announces it, answers its actions and sends its events.
/// Lives on the kit's thread.
class Renderer : public Role {
public:
    explicit Renderer(const BDlna_DmrSettings &settings);
    ~Renderer() override;

    void join(GUPnPContext *context) override;
    void leave(GUPnPContext *context) override;

private:
    struct Interface {
        Ref<GUPnPRootDevice> device;
        // Keyed by the same pointers as m_services, so sendEvents() can look up its source.
        std::map<const Service *, Ref<GUPnPService>> services;
    };

    static void onAction(Renderer *self, GUPnPServiceAction *call, GUPnPService *source);
    static void onQuery(Renderer *self, const char *variable, GValue *value, GUPnPService *source);
    static void onRequest(Renderer *self, SoupServerMessage *message);
    static void onAnswered(Renderer *self, SoupServerMessage *message);
    const Service &serviceOf(GUPnPService *source) const;
    Fault answer(const Service &service, GUPnPServiceAction *call);
    Values variables() const;
    void sendEvents();

    const BDlna_DmrSettings m_settings;
    // Not owned: the descriptions must outlive the renderer.
    std::vector<const Service *> m_services;
    std::map<GUPnPContext *, Interface> m_interfaces;
    // The event last sent for each service, so that an unchanged one isn't repeated.
    std::map<const Service *, std::string> m_lastEvents;
    Subscriptions m_subscriptions;
};

} // namespace velmo::bdlna

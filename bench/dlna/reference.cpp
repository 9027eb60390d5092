/*
 * Pages through a container with blocking Browse calls, on a main context of its own, and starts
 * the clock only once a server has been found.
 */
#include "reference.h"

#include <libgupnp/gupnp.h>

double secondsOfPlainPaging(const char *objectId, const char *filter, unsigned entries)
{
    constexpr unsigned pageSize = 2500;
    g_autoptr(GMainContext) loop = g_main_context_new();
    // Makes loop the thread's default context, to which GUPnP attaches its sources. It must
    // precede the context and the control point, or iterating loop would find no server.
    g_autoptr(GMainContextPusher) pushed = g_main_context_pusher_new(loop);
    g_autoptr(GUPnPContext) context =
        gupnp_context_new_full("eth0", nullptr, 0, GSSDP_UDA_VERSION_1_0, nullptr);
    g_autoptr(GUPnPControlPoint) controlPoint =
        gupnp_control_point_new(context, "urn:schemas-upnp-org:service:ContentDirectory:1");
    gssdp_resource_browser_set_active(GSSDP_RESOURCE_BROWSER(controlPoint), true);
    while (!gupnp_control_point_list_service_proxies(controlPoint))
        g_main_context_iteration(loop, true);
    // The control point owns both list and proxy, so neither is freed here.
    auto *server = GUPNP_SERVICE_PROXY(gupnp_control_point_list_service_proxies(controlPoint)->data);

    const gint64 start = g_get_monotonic_time();
    // A server may return fewer entries than asked for, so the next page starts after those that
    // came.
    for (unsigned passed = 0, returned = 0; passed < entries; passed += returned) {
        g_autoptr(GUPnPServiceProxyAction) browse = gupnp_service_proxy_action_new(
            "Browse", "ObjectID", G_TYPE_STRING, objectId, "BrowseFlag", G_TYPE_STRING,
            "BrowseDirectChildren", "Filter", G_TYPE_STRING, filter, "StartingIndex", G_TYPE_UINT, passed,
            "RequestedCount", G_TYPE_UINT, pageSize, "SortCriteria", G_TYPE_STRING, "", nullptr);
        g_autofree char *result = nullptr;
        // An empty page would make the loop repeat forever, so it ends the paging as a failed call
        // does.
        if (!gupnp_service_proxy_call_action(server, browse, nullptr, nullptr) ||
            !gupnp_service_proxy_action_get_result(browse, nullptr, "Result", G_TYPE_STRING, &result,
                                                   "NumberReturned", G_TYPE_UINT, &returned, nullptr) ||
            returned == 0)
            return 0;
    }
    return double(g_get_monotonic_time() - start) / 1e6;
}

#include "subscriptions.h"

#include "core/owners.h"

#include <algorithm>

namespace velmo::bdlna {

namespace {

using namespace std::chrono_literals;

/// A controller has one for each of the three services, and may forget to end them when it restarts.
constexpr int maxOfOneHost = 30;
/// Whatever is asked for. A subscriber that is still there asks again before the end.
constexpr std::chrono::seconds duration = 30min;
/// GUPnP has ten connections for the events of a service, and would wait a minute for each answer.
constexpr std::chrono::seconds answerTime = 3s;

std::string sidIn(SoupMessageHeaders *headers)
{
    const char *sid = soup_message_headers_get_one(headers, "SID");
    return sid ? sid : "";
}

bool isCalled(SoupServerMessage *request, const char *method)
{
    return g_str_equal(soup_server_message_get_method(request), method);
}

guint queuedSignal()
{
    // A class has no signals before its first use.
    static const gpointer sessions = g_type_class_ref(SOUP_TYPE_SESSION);
    return g_signal_lookup("request-queued", G_TYPE_FROM_CLASS(sessions));
}

/// Of every session, as GUPnP keeps the one for events to itself.
gboolean onQueued(GSignalInvocationHint *, guint, const GValue *values, gpointer)
{
    auto *message = SOUP_MESSAGE(g_value_get_object(&values[1]));
    if (g_str_equal(soup_message_get_method(message), "NOTIFY"))
        soup_session_set_timeout(SOUP_SESSION(g_value_get_object(&values[0])), answerTime.count());
    return true;
}

} // namespace

Subscriptions::Subscriptions()
    : m_hook(g_signal_add_emission_hook(queuedSignal(), 0, onQueued, nullptr, nullptr))
{
}

Subscriptions::~Subscriptions()
{
    g_signal_remove_emission_hook(queuedSignal(), m_hook);
}

void Subscriptions::check(SoupServerMessage *request)
{
    if (!isCalled(request, "SUBSCRIBE"))
        return;
    SoupMessageHeaders *headers = soup_server_message_get_request_headers(request);
    soup_message_headers_replace(headers, "Timeout", ("Second-" + std::to_string(duration.count())).c_str());

    const std::string host = addressOf(soup_server_message_get_remote_address(request));
    const auto isHeld = [&, now = Clock::now()](const auto &entry) {
        return entry.second.host == host && entry.second.end > now;
    };
    if (sidIn(headers).empty() && std::count_if(m_all.begin(), m_all.end(), isHeld) >= maxOfOneHost)
        soup_server_message_set_status(request, SOUP_STATUS_SERVICE_UNAVAILABLE, nullptr);
}

void Subscriptions::noteAnswer(SoupServerMessage *request)
{
    if (soup_server_message_get_status(request) != SOUP_STATUS_OK)
        return;
    if (isCalled(request, "UNSUBSCRIBE"))
        m_all.erase(sidIn(soup_server_message_get_request_headers(request)));
    if (!isCalled(request, "SUBSCRIBE"))
        return;
    const Clock::time_point now = Clock::now();
    for (auto entry = m_all.begin(); entry != m_all.end();)
        entry = entry->second.end > now ? std::next(entry) : m_all.erase(entry);
    m_all[sidIn(soup_server_message_get_response_headers(request))] = {
        addressOf(soup_server_message_get_remote_address(request)), now + duration};
}

} // namespace velmo::bdlna

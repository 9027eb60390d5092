#pragma once

#include "core/owners.h"
#include "description.h"

#include <map>

namespace velmo::bdlna {

/// The outcome of an action.
struct Answer {
    int error = BDlna_Error_eUnreachable;
    /// 0 when nothing was heard.
    int httpStatus = 0;
    /// The status line and the headers.
    std::string head = {};
    /// With the arguments that came out.
    BUPnPAction action = {};
};

/// A media server as one interface sees it. Lives on the kit's thread; what it has asked ends with it.
///
/// A server that dies says no goodbye, and its announcement holds for half an hour. So it is knocked at now
/// and then, and counts as present only while it answers.
class Server : public std::enable_shared_from_this<Server> {
public:
    struct Listener {
        std::function<void()> presenceChanged;
        std::function<void(const std::string &udn, const char *service, const char *variable)>
            propertyChanged;
    };

    Server(GUPnPDeviceProxy *device, Listener listener);
    ~Server();

    /// Asks for its description; until it is present, an answer leads on to those of its services.
    void knock();
    bool isPresent() const;
    /// Whether it still owes an answer.
    bool isBusy() const;
    const Description &description() const { return m_description; }
    GUPnPContext *context() const;

    /// `done` is called once, whatever happens.
    void invoke(const BUPnPAction &action, std::function<void(Answer)> done);
    void subscribe();

private:
    /// Something that was asked, and is given up after a time without news of it.
    struct Request {
        Ref<GCancellable> cancellable{g_cancellable_new()};
        Source deadline;
    };

    std::shared_ptr<Request> newRequest(std::chrono::seconds patience, SoupMessage *message = nullptr);
    void cancelRequests();
    void introspect();
    void setMisses(int misses);

    const Ref<GUPnPDeviceProxy> m_device;
    const Listener m_listener;
    Description m_description;
    /// By type.
    std::map<std::string, Ref<GUPnPServiceProxy>> m_services;
    GUPnPServiceProxy *m_subscribed = nullptr;
    std::vector<std::weak_ptr<Request>> m_requests;
    /// Unanswered knocks and requests in a row.
    int m_misses = 0;
    Source m_knocking;
};

} // namespace velmo::bdlna

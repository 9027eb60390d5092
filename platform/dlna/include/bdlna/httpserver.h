#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <string>

namespace velmo::bdlna {

/// A web server for short requests, as DIAL makes them, on every IPv4 address. It works on the kit's thread,
/// whether or not the stack is started.
class HttpServer {
public:
    /// A longer body is answered with 413.
    static constexpr size_t maxBodySize = 4096;
    /// Then a client is sent away, from the stack's own server too. Tests shorten it.
    static inline std::atomic<std::chrono::seconds> longestVisit{std::chrono::minutes(1)};

    struct Request {
        std::string method;
        std::string path;
        /// The box's own, at which the client has reached it.
        std::string address;
        // The headers of these names; empty without one.
        std::string host;
        std::string origin;
        std::string body;
    };
    struct Response {
        int status = 200;
        std::map<std::string, std::string> headers = {};
        std::string body = {};
    };
    /// Any thread may call it, at any time; it does nothing once the client or the server has gone.
    using Reply = std::function<void(const Response &)>;
    /// Gets each whole request, and must not wait.
    using Handler = std::function<void(const Request &, const Reply &)>;

    explicit HttpServer(Handler handler);
    /// Waits for a running handler, and none follows.
    ~HttpServer();

    bool listen(int port);

private:
    struct State;
    std::unique_ptr<State> m_state;
};

} // namespace velmo::bdlna

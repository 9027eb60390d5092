#pragma once

#include "streamfailure.h"

#include <chrono>
#include <functional>
#include <optional>
#include <string>
#include <vector>

struct curl_slist;

namespace velmo {

/// Fetches one http or https address after the other, over a connection that it keeps. It follows redirects
/// and checks certificates. Bytes are taken off the network only as they are asked for.
/// Used by one thread at a time; only wake() may come from another.
class HttpClient {
public:
    struct Settings {
        std::string userAgent = {};
        /// Whole lines without their ends.
        std::vector<std::string> headers = {};
        /// Where cookies are read from at the beginning and written to at the end; either may be empty.
        std::string cookieFile = {};
        std::string cookieJar = {};
    };

    struct Response {
        /// 0 when no server has answered.
        int status = 0;
        /// After redirects: the address that answered, and its status line and headers.
        std::string url;
        std::string head;
        /// Where the part that was asked for begins, and the one that was sent.
        uint64_t from = 0;
        std::optional<uint64_t> start;
        /// Of the body that was sent, unless that is packed.
        std::optional<uint64_t> length;
        /// Of all that the address has, where a part was asked for and the answer says it.
        std::optional<uint64_t> total;

        /// The server knows no ranges, has nothing there, or has sent another part than the one asked for.
        bool refusesPart() const;
        /// The part that was asked for lies behind the end.
        bool isBehindEnd() const { return total && *total <= from; }

        /// The name may have any case. Empty when there is none.
        std::string header(const std::string &name) const;
    };

    /// While `interrupted` holds, calls return without waiting; wake() makes a waiting one ask it again.
    HttpClient(Settings settings, std::function<bool()> interrupted);
    HttpClient(const HttpClient &) = delete;
    ~HttpClient();

    struct Part {
        uint64_t from = 0;
        std::optional<uint64_t> length = {};
        /// From a server that refuses ranges, it is to be had without one.
        bool asRange = true;
    };

    /// Ends the running transfer, and waits for the headers of this one. The body is the part asked for, also
    /// where the server sends the whole.
    bool get(const std::string &url, const Part &part = {0, {}, false});
    /// The next bytes of the body. Empty when it has ended or failed, and when the wait did.
    std::string receive(std::chrono::milliseconds wait = std::chrono::hours(1));
    /// get() and the whole body, which fails as damaged when it is longer than the limit.
    std::optional<std::string> fetch(const std::string &url, size_t limit);
    void wake();

    /// How long a server may be silent before its request is dropped.
    void setPatience(std::chrono::seconds patience) { m_patience = patience; }
    /// The last request was dropped like that.
    bool wasSilent() const { return m_failure != StreamFailure::None && m_silences > 0; }
    /// From 4 to 12 seconds, as silences follow each other: the server may only be slow.
    void growPatience();
    /// It was silent, and not yet for the third time in a row.
    bool isWorthAskingAgain() const;

    /// More of the body may follow.
    bool isRunning() const { return m_transferring || !m_received.empty(); }
    const Response &response() const { return m_response; }
    StreamFailure failure() const { return m_failure; }
    /// For the log: which address failed, and how.
    const std::string &failureText() const { return m_failureText; }

private:
    using Clock = std::chrono::steady_clock;

    void configure();
    void pump(const std::function<bool()> &done, Clock::time_point deadline);
    bool isConnected() const;
    void finish(int curlCode);
    void dropSilent();
    void fail(StreamFailure failure, const std::string &reason);
    void endTransfer();
    void takeHeader(std::string_view line);
    /// False when that is more than any honest server sends.
    bool takeBody(std::string_view bytes);
    void readCookies();
    void writeCookies();

    const Settings m_settings;
    const std::function<bool()> m_interrupted;
    void *m_multi = nullptr;
    void *m_easy = nullptr;
    curl_slist *m_headers = nullptr;
    curl_slist *m_statusAliases = nullptr;

    std::chrono::seconds m_patience{4};
    int m_silences = 0;

    // Of the last get().
    std::string m_url;
    bool m_transferring = false;
    bool m_headComplete = false;
    Response m_response;
    std::string m_received;
    uint64_t m_toSkip = 0;
    std::optional<uint64_t> m_toTake;
    Clock::duration m_waited{};
    StreamFailure m_failure = StreamFailure::None;
    std::string m_failureText;
};

} // namespace velmo

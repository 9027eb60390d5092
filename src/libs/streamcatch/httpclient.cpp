#include "httpclient.h"

#include "address.h"
#include "text.h"

#include <curl/curl.h>

#include <fcntl.h>
#include <strings.h>
#include <unistd.h>

#include <algorithm>
#include <memory>
#include <mutex>
#include <utility>

namespace velmo {

using namespace std::chrono_literals;
using namespace hls;

namespace {

constexpr int mostSilences = 3;
constexpr size_t longestHead = 256 << 10;
/// What comes packed may be thousands of times as long.
constexpr size_t mostAtOnce = 32 << 20;

StreamFailure failureOfStatus(int status)
{
    if (status == 404 || status == 410)
        return StreamFailure::NotFound;
    return status >= 400 && status < 500 ? StreamFailure::Refused : StreamFailure::ServerFault;
}

StreamFailure failureOfCode(int code, bool answered)
{
    switch (code) {
    case CURLE_UNSUPPORTED_PROTOCOL:
    case CURLE_URL_MALFORMAT:
        return StreamFailure::BadAddress;
    case CURLE_PEER_FAILED_VERIFICATION:
    case CURLE_SSL_CACERT_BADFILE:
        return StreamFailure::Untrusted;
    case CURLE_TOO_MANY_REDIRECTS:
    case CURLE_WEIRD_SERVER_REPLY:
        return StreamFailure::ServerFault;
    default:
        return answered ? StreamFailure::BrokenOff : StreamFailure::NoAnswer;
    }
}

/// Of "bytes 100-199/500", or "bytes */500" where the part asked for lies outside.
void readRange(std::string_view contentRange, HttpClient::Response &response)
{
    takePrefix(contentRange, "bytes ");
    std::string_view part = takeUntil(contentRange, '/');
    response.start = toNumber<uint64_t>(takeUntil(part, '-'), 0, INT64_MAX);
    response.total = toNumber<uint64_t>(contentRange, 0, INT64_MAX);
}

bool isPacked(const HttpClient::Response &response)
{
    const std::string encoding = response.header("Content-Encoding");
    return encoding == "gzip" || encoding == "x-gzip" || encoding == "deflate" || encoding == "br";
}

bool hasControlCharacter(const std::string &text)
{
    return std::any_of(text.begin(), text.end(),
                       [](unsigned char byte) { return byte < ' ' || byte == 0x7F; });
}

/// The cookie files lie where anybody can write, so no link is followed.
std::unique_ptr<FILE, int (*)(FILE *)> openPrivately(const std::string &path, int flags, const char *mode)
{
    const int descriptor = open(path.c_str(), flags | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC, 0600);
    return {descriptor < 0 ? nullptr : fdopen(descriptor, mode), fclose};
}

} // namespace

std::string HttpClient::Response::header(const std::string &name) const
{
    for (std::string_view rest = head; !rest.empty();) {
        std::string_view line = takeUntil(rest, '\n');
        if (strcasecmp(std::string(takeUntil(line, ':')).c_str(), name.c_str()) == 0)
            return std::string(trimmed(line));
    }
    return {};
}

bool HttpClient::Response::refusesPart() const
{
    return status == 206 ? start != from : status == 400 || status == 406 || status == 416 || status == 501;
}

HttpClient::HttpClient(Settings settings, std::function<bool()> interrupted)
    : m_settings(std::move(settings)), m_interrupted(std::move(interrupted))
{
    static std::once_flag initialized;
    std::call_once(initialized, curl_global_init, CURL_GLOBAL_DEFAULT);
    m_multi = curl_multi_init();
    m_easy = curl_easy_init();
    configure();
    readCookies();
}

HttpClient::~HttpClient()
{
    endTransfer();
    writeCookies();
    curl_easy_cleanup(m_easy);
    curl_multi_cleanup(m_multi);
    curl_slist_free_all(m_headers);
    curl_slist_free_all(m_statusAliases);
}

void HttpClient::configure()
{
    const curl_write_callback onHeader = [](char *bytes, size_t, size_t size, void *self) {
        static_cast<HttpClient *>(self)->takeHeader({bytes, size});
        return size;
    };
    const curl_write_callback onBody = [](char *bytes, size_t, size_t size, void *self) {
        return static_cast<HttpClient *>(self)->takeBody({bytes, size}) ? size : 0;
    };
    for (const std::string &header : m_settings.headers)
        m_headers = curl_slist_append(m_headers, header.c_str());
    // Parts of a packed film are of no use; but some servers pack whatever they send.
    m_headers = curl_slist_append(m_headers, "Accept-Encoding: identity");
    m_statusAliases = curl_slist_append(nullptr, "ICY 200 OK"); // As older radio servers answer.

    const auto set = [this](CURLoption option, auto value) { curl_easy_setopt(m_easy, option, value); };
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_CONNECTTIMEOUT, 10L);
    set(CURLOPT_QUICK_EXIT, 1L); // Else ending a transfer waits for the name server.
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_AUTOREFERER, 1L);
    set(CURLOPT_MAXREDIRS, 8L);
    set(CURLOPT_BUFFERSIZE, 64L << 10);
    set(CURLOPT_COOKIEFILE, "");
    set(CURLOPT_HTTPHEADER, m_headers);
    set(CURLOPT_ACCEPT_ENCODING, "");
    set(CURLOPT_HTTP200ALIASES, m_statusAliases);
    set(CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L);
    set(CURLOPT_HEADERFUNCTION, onHeader);
    set(CURLOPT_HEADERDATA, this);
    set(CURLOPT_WRITEFUNCTION, onBody);
    set(CURLOPT_WRITEDATA, this);
    if (!m_settings.userAgent.empty())
        set(CURLOPT_USERAGENT, m_settings.userAgent.c_str());
    // OpenSSL's own way to name other authorities, which libcurl would pass over.
    if (const char *authorities = getenv("SSL_CERT_FILE"))
        set(CURLOPT_CAINFO, authorities);
}

bool HttpClient::get(const std::string &url, const Part &part)
{
    endTransfer();
    m_url = url;
    m_response = {};
    m_response.from = part.from;
    m_received.clear();
    m_headComplete = false;
    m_toSkip = part.from;
    m_toTake = part.length;
    m_waited = {};
    m_failure = StreamFailure::None;
    m_failureText.clear();

    const std::string target = resolve(url);
    if (target.empty() || hasControlCharacter(m_settings.userAgent)) {
        fail(StreamFailure::BadAddress, target.empty() ? "no http or https address" : "bad user agent");
        return false;
    }
    const std::string range =
        std::to_string(part.from) + '-' + (part.length ? std::to_string(part.from + *part.length - 1) : "");
    curl_easy_setopt(m_easy, CURLOPT_URL, target.c_str());
    curl_easy_setopt(m_easy, CURLOPT_RANGE, part.asRange ? range.c_str() : nullptr);
    curl_multi_add_handle(m_multi, m_easy);
    m_transferring = true;
    pump([this] { return m_headComplete; }, Clock::now() + 1h);

    if (m_headComplete && m_response.status >= 300)
        fail(failureOfStatus(m_response.status), "HTTP status " + std::to_string(m_response.status));
    else if (m_headComplete && part.asRange && m_response.refusesPart())
        fail(StreamFailure::ServerFault, "another part than the one asked for");
    else if (m_headComplete)
        return true;
    else if (m_failure == StreamFailure::None)
        fail(StreamFailure::NoAnswer, "given up");
    m_received.clear();
    return false;
}

std::string HttpClient::receive(std::chrono::milliseconds wait)
{
    pump([this] { return !m_received.empty(); }, Clock::now() + wait);
    return std::exchange(m_received, {});
}

std::optional<std::string> HttpClient::fetch(const std::string &url, size_t limit)
{
    std::string body;
    do {
        body.clear();
        growPatience();
        get(url);
        while (isRunning() && body.size() <= limit && !m_interrupted())
            body += receive();
    } while (isWorthAskingAgain() && !m_interrupted());
    if (body.size() > limit)
        fail(StreamFailure::Damaged, "too long");
    else if (isRunning())
        fail(StreamFailure::BrokenOff, "given up");
    return m_failure == StreamFailure::None ? std::optional(std::move(body)) : std::nullopt;
}

void HttpClient::wake()
{
    curl_multi_wakeup(m_multi);
}

void HttpClient::growPatience()
{
    m_patience = 4s * std::min(m_silences + 1, mostSilences);
}

bool HttpClient::isWorthAskingAgain() const
{
    return wasSilent() && m_silences < mostSilences;
}

void HttpClient::pump(const std::function<bool()> &done, Clock::time_point deadline)
{
    while (m_transferring && !done() && !m_interrupted()) {
        int count = 0;
        curl_multi_perform(m_multi, &count);
        if (m_toTake == 0u && count > 0)
            return endTransfer();
        if (const CURLMsg *message = curl_multi_info_read(m_multi, &count))
            return finish(message->data.result);

        const Clock::time_point now = Clock::now();
        if (done() || now >= deadline)
            return;
        if (m_waited >= m_patience)
            return dropSilent();
        const auto wait =
            std::chrono::ceil<std::chrono::milliseconds>(std::min(deadline - now, m_patience - m_waited));
        curl_multi_poll(m_multi, nullptr, 0, int(wait.count()), nullptr);
        if (isConnected()) // That has a time limit of its own.
            m_waited += Clock::now() - now;
    }
}

bool HttpClient::isConnected() const
{
    curl_off_t time = 0;
    curl_easy_getinfo(m_easy, CURLINFO_PRETRANSFER_TIME_T, &time);
    return time > 0;
}

void HttpClient::finish(int curlCode)
{
    if (curlCode != CURLE_OK)
        fail(failureOfCode(curlCode, m_headComplete), curl_easy_strerror(CURLcode(curlCode)));
    else if (!m_headComplete)
        fail(StreamFailure::ServerFault, "no complete answer");
    else if (m_toSkip > 0 || m_toTake > 0u)
        fail(StreamFailure::BrokenOff, "shorter than the range asked for");
    // Some servers name an encoding that is none. The next request takes the bytes as they are.
    if (curlCode == CURLE_BAD_CONTENT_ENCODING)
        curl_easy_setopt(m_easy, CURLOPT_ACCEPT_ENCODING, nullptr);
    endTransfer();
}

void HttpClient::dropSilent()
{
    const int silences = m_silences + 1;
    fail(m_headComplete ? StreamFailure::BrokenOff : StreamFailure::NoAnswer, "timed out");
    m_silences = silences;
}

void HttpClient::fail(StreamFailure failure, const std::string &reason)
{
    m_silences = 0;
    m_failure = failure;
    m_failureText = loggable(m_url) + ": " + reason;
    endTransfer();
}

void HttpClient::endTransfer()
{
    if (std::exchange(m_transferring, false))
        curl_multi_remove_handle(m_multi, m_easy);
}

void HttpClient::takeHeader(std::string_view line)
{
    if (m_headComplete || m_response.head.size() > longestHead)
        return;
    m_response.head += line;
    if (!trimmed(line).empty())
        return;

    long status = 0;
    curl_easy_getinfo(m_easy, CURLINFO_RESPONSE_CODE, &status);
    if (status / 100 == 1 || (status / 100 == 3 && !m_response.header("Location").empty()))
        return m_response.head.clear();

    const char *url = nullptr;
    curl_easy_getinfo(m_easy, CURLINFO_EFFECTIVE_URL, &url);
    m_response.status = int(status);
    m_response.url = url;
    if (!isPacked(m_response))
        m_response.length = toNumber<uint64_t>(m_response.header("Content-Length"), 0, INT64_MAX);
    readRange(m_response.header("Content-Range"), m_response);
    if (m_response.start == m_response.from)
        m_toSkip = 0;
    m_headComplete = true;
    m_waited = {};
}

bool HttpClient::takeBody(std::string_view bytes)
{
    m_waited = {};
    const size_t skipped = std::min<uint64_t>(m_toSkip, bytes.size());
    m_toSkip -= skipped;
    bytes = bytes.substr(skipped, m_toTake.value_or(bytes.size()));
    if (m_toTake)
        *m_toTake -= bytes.size();
    if (!bytes.empty())
        m_silences = 0;
    m_received += bytes;
    return m_received.size() <= mostAtOnce;
}

void HttpClient::readCookies()
{
    const auto file = openPrivately(m_settings.cookieFile, O_RDONLY, "r");
    for (char line[5000]; file && fgets(line, sizeof line, file.get());)
        curl_easy_setopt(m_easy, CURLOPT_COOKIELIST, line);
}

void HttpClient::writeCookies()
{
    curl_slist *cookies = nullptr;
    curl_easy_getinfo(m_easy, CURLINFO_COOKIELIST, &cookies);
    if (!cookies)
        return;
    unlink(m_settings.cookieJar.c_str());
    const auto file = openPrivately(m_settings.cookieJar, O_WRONLY | O_CREAT | O_EXCL, "w");
    for (const curl_slist *cookie = cookies; file && cookie; cookie = cookie->next)
        fprintf(file.get(), "%s\n", cookie->data);
    curl_slist_free_all(cookies);
}

} // namespace velmo

/*
 * Gives the bytes of one media address at a wanted offset, out of a kept small file, a local file,
 * a data URL or an HTTP answer. open() takes the kept copy or connects at offset 0 to learn the
 * size; read() then uses that copy, reads on in the current stream, or connects again. m_position
 * is the offset of the next byte that m_stream will give, so the two have to change together. A
 * small file that was read in order from its start ends up in SmallFiles.
 */
#include "media/download.h"

#include "base/files.h"

namespace velmo::web {

namespace {

constexpr int maxRedirects = 10;
constexpr size_t blockSize = 128 << 10;
/// Reading past so much is quicker than a new request.
constexpr int64_t shortLeap = 256 << 10;
constexpr size_t mostSmallFiles = 8 << 20;

/// Whether the answer stays the same: a server's files have a date or a tag, what it makes up each time has
/// none.
bool isLasting(SoupMessageHeaders *headers)
{
    const std::string control = orEmpty(soup_message_headers_get_list(headers, "Cache-Control"));
    return control.find("no-") == std::string::npos &&
           (soup_message_headers_get_one(headers, "Last-Modified") ||
            soup_message_headers_get_one(headers, "ETag"));
}

} // namespace

std::shared_ptr<const SmallFiles::File> SmallFiles::find(const std::string &url) const
{
    const auto found = m_files.find(url);
    return found == m_files.end() ? nullptr : found->second;
}

// Counts the new file in, and empties the whole map when the sum passes 8 MB: with 7 MB kept, a
// file of 2 MB ends up alone. A Download that reads a dropped file still shares it through m_kept.
void SmallFiles::keep(const std::string &url, File file)
{
    size_t size = file.bytes.size();
    for (const auto &[address, other] : m_files)
        size += other->bytes.size();
    if (size > mostSmallFiles)
        clear();
    m_files[url] = std::make_shared<File>(std::move(file));
}

Download::Download(std::string url, SoupSession *session, WebKitCookieManager *cookies, SmallFiles &files)
    : m_address(std::move(url)), m_url(m_address), m_session(session), m_cookies(cookies), m_files(files)
{
}

void Download::open(std::function<void(bool)> done)
{
    m_kept = m_files.find(m_address);
    if (!m_kept)
        return connect(0, std::move(done));
    m_size = int64_t(m_kept->bytes.size());
    m_type = m_kept->type;
    // Goes through the main loop, so that done doesn't run inside open().
    m_later.after({}, [done] { done(true); });
}

void Download::read(int64_t offset, size_t count, std::function<void(Block)> done)
{
    if (offset >= m_size)
        return m_later.after({}, [done] { done(std::string_view()); });
    if (m_kept)
        return m_later.after({},
                             [=] { done(std::string_view(m_kept->bytes).substr(size_t(offset), count)); });
    // From position 1,000,000 a read at 1,200,000 skips ahead, one at 1,300,000 connects anew.
    // Without ranges a new answer would start at 0 again, so then a leap ahead of any length is
    // read through.
    if (m_stream && offset >= m_position && (offset - m_position <= shortLeap || !m_takesRanges))
        return readOn(offset, count, true, std::move(done));
    // mayReconnect is false here, so a fresh connection that gives nothing ends in failure, not in
    // an endless round of connecting.
    connect(offset,
            [=](bool connected) { connected ? readOn(offset, count, false, done) : done(std::nullopt); });
}

void Download::readOn(int64_t offset, size_t count, bool mayReconnect, std::function<void(Block)> done)
{
    const bool skips = m_position < offset;
    // A skipping read stops at the offset, so no block straddles it: from 0 to 300,000 it takes at
    // most 131,072 bytes twice, then 37,856.
    const size_t wanted = std::min(skips ? size_t(offset - m_position) : count, blockSize);
    const auto take = [=](GAsyncResult *result) {
        const Owned<GBytes, g_bytes_unref> bytes(
            g_input_stream_read_bytes_finish(m_stream.get(), result, nullptr));
        size_t size = 0;
        const void *data = bytes ? g_bytes_get_data(bytes.get(), &size) : nullptr;
        // Must come before m_position moves, since collect() compares it with what it has
        // gathered.
        collect({static_cast<const char *>(data), size});
        m_position += size;
        if (size == 0) { // Servers drop a connection over a long pause.
            // The end of the stream and an error both arrive as zero bytes. Without a stream,
            // read() connects again.
            m_stream.reset();
            mayReconnect ? read(offset, count, done) : done(std::nullopt);
        } else if (skips) {
            readOn(offset, count, mayReconnect, done);
        } else {
            // The view points into bytes, which is released when this callback returns, so done
            // must use or copy it at once.
            done(std::string_view(static_cast<const char *>(data), size));
        }
    };
    g_input_stream_read_bytes_async(m_stream.get(), wanted, G_PRIORITY_DEFAULT, m_calls.cancellable(),
                                    Calls::ready, m_calls.then(take));
}

// Appends only what continues the gathered beginning; after a leap ahead m_position no longer
// matches its size. The last byte hands it all to m_files, under the first address and not the
// redirected one.
void Download::collect(std::string_view bytes)
{
    if (!m_collected || m_position != int64_t(m_collected->size()))
        return;
    m_collected->append(bytes);
    if (m_position + int64_t(bytes.size()) == m_size)
        m_files.keep(m_address, {m_type, *std::exchange(m_collected, std::nullopt)});
}

void Download::connect(int64_t offset, Done done)
{
    m_stream.reset();
    if (partsOf(m_url).isWeb())
        request(offset, 0, std::move(done));
    else
        m_later.after({}, [this, offset, done] { done(openLocally(offset)); });
}

bool Download::openLocally(int64_t offset)
{
    if (partsOf(m_url).scheme == "data") {
        const Owned<GBytes, g_bytes_unref> bytes(soup_uri_decode_data_uri(m_url.c_str(), nullptr));
        m_stream.reset(bytes ? g_memory_input_stream_new_from_bytes(bytes.get()) : nullptr);
    } else {
        const Owned<GFile> file(g_file_new_for_path(localFile(m_url).c_str()));
        m_stream.reset(G_INPUT_STREAM(g_file_read(file.get(), nullptr, nullptr)));
    }
    auto *seekable = G_SEEKABLE(m_stream.get());
    if (!seekable || !g_seekable_seek(seekable, 0, G_SEEK_END, nullptr, nullptr))
        return false;
    m_size = g_seekable_tell(seekable);
    m_position = offset;
    return g_seekable_seek(seekable, offset, G_SEEK_SET, nullptr, nullptr);
}

void Download::request(int64_t offset, int redirects, Done done)
{
    const std::shared_ptr<SoupMessage> message = Owned<SoupMessage>(soup_message_new("GET", m_url.c_str()));
    // Checked on each round, because a redirect may lead to an address that is not on the web. Ten
    // redirects are followed; the eleventh fails.
    if (!message || !partsOf(m_url).isWeb() || redirects > maxRedirects)
        return m_later.after({}, [done] { done(false); });

    // Redirects are followed here, since each host has its own cookies.
    soup_message_add_flags(message.get(), SOUP_MESSAGE_NO_REDIRECT);
    soup_message_headers_set_range(soup_message_get_request_headers(message.get()), offset, -1);
    const auto answered = [=](GAsyncResult *result) {
        Owned<GInputStream> body(soup_session_send_finish(m_session, result, nullptr));
        const char *target =
            soup_message_headers_get_one(soup_message_get_response_headers(message.get()), "Location");
        if (body && target && SOUP_STATUS_IS_REDIRECTION(soup_message_get_status(message.get()))) {
            m_url = takeText(
                g_uri_resolve_relative(m_url.c_str(), target, GUriFlags(SOUP_HTTP_URI_FLAGS), nullptr));
            return request(offset, redirects + 1, done);
        }
        if (body && accept(message.get(), offset))
            m_stream = std::move(body);
        done(bool(m_stream));
    };
    const auto send = [=](GAsyncResult *result) {
        GList *list = webkit_cookie_manager_get_cookies_finish(m_cookies, result, nullptr);
        std::string header;
        for (GList *item = list; item; item = item->next) {
            const Owned<SoupCookie, soup_cookie_free> cookie(static_cast<SoupCookie *>(item->data));
            header += (header.empty() ? "" : "; ") + takeText(soup_cookie_to_cookie_header(cookie.get()));
        }
        g_list_free(list);
        if (!header.empty())
            soup_message_headers_replace(soup_message_get_request_headers(message.get()), "Cookie",
                                         header.c_str());
        soup_session_send_async(m_session, message.get(), G_PRIORITY_DEFAULT, m_calls.cancellable(),
                                Calls::ready, m_calls.then(answered));
    };
    webkit_cookie_manager_get_cookies(m_cookies, m_url.c_str(), m_calls.cancellable(), Calls::ready,
                                      m_calls.then(send));
}

bool Download::accept(SoupMessage *message, int64_t offset)
{
    SoupMessageHeaders *headers = soup_message_get_response_headers(message);
    const unsigned status = soup_message_get_status(message);
    goffset first = 0, last = 0, size = 0;
    if (status == SOUP_STATUS_OK) {
        // The whole file comes: first stays 0, and readOn() skips up to the offset.
        size = soup_message_headers_get_content_length(headers);
        m_takesRanges &= offset == 0; // Some answer so only when asked for the whole.
    } else if (status != SOUP_STATUS_PARTIAL_CONTENT ||
               !soup_message_headers_get_content_range(headers, &first, &last, &size)) {
        logLine("A media server answered " + std::to_string(status));
        return false;
    }
    // A stream that starts past the offset can't go back to it, and another size means that the
    // file has changed since the last answer.
    if (first < 0 || first > offset || (m_size > 0 && size != m_size))
        return false;
    m_position = first;
    m_size = std::max<int64_t>(size, 0);
    m_type = shortened(soup_message_headers_get_content_type(headers, nullptr), 100);
    // Starts empty again on each such answer, so a second attempt doesn't add to the bytes of the
    // first.
    if (offset == 0 && m_size <= SmallFiles::largest && isLasting(headers))
        m_collected.emplace();
    return true;
}

} // namespace velmo::web

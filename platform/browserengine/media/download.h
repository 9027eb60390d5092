#pragma once

#include "base/glib.h"

#include <libsoup/soup.h>
#include <wpe/webkit.h>

#include <map>
#include <optional>
#include <string_view>

namespace velmo::web {

/// The small files of a page's servers that were read as a whole, by address: a game may want one for each
/// shot.
class SmallFiles {
public:
    static constexpr int64_t largest = 2 << 20;

    struct File {
        std::string type;
        std::string bytes;
    };
    std::shared_ptr<const File> find(const std::string &url) const;
    void keep(const std::string &url, File file);
    void clear() { m_files.clear(); }

private:
    std::map<std::string, std::shared_ptr<const File>> m_files;
};

/// The bytes of a film or a song, from a file, over HTTP or out of a data URL, at any offset. One call at a
/// time; its callback comes from the main loop, and not at all once this is destroyed.
class Download {
public:
    /// Empty at the end, and nothing on failure.
    using Block = std::optional<std::string_view>;

    /// The caller has made sure that the page may read the address.
    Download(std::string url, SoupSession *session, WebKitCookieManager *cookies, SmallFiles &files);

    /// Finds out size and type.
    void open(std::function<void(bool)> done);
    /// 0 when the server doesn't tell.
    int64_t size() const { return m_size; }
    const std::string &type() const { return m_type; }

    /// At most that many.
    void read(int64_t offset, size_t count, std::function<void(Block)> done);

private:
    using Done = std::function<void(bool)>;

    /// Gets a stream that stands at the offset or before it.
    void connect(int64_t offset, Done done);
    bool openLocally(int64_t offset);
    void request(int64_t offset, int redirects, Done done);
    bool accept(SoupMessage *message, int64_t offset);
    void readOn(int64_t offset, size_t count, bool mayReconnect, std::function<void(Block)> done);

    void collect(std::string_view bytes);

    const std::string m_address;
    /// Where redirects have led.
    std::string m_url;
    SoupSession *const m_session;
    WebKitCookieManager *const m_cookies;
    SmallFiles &m_files;

    int64_t m_size = 0;
    std::string m_type;
    bool m_takesRanges = true;
    Owned<GInputStream> m_stream;
    int64_t m_position = 0;
    /// The beginning of a file that may be kept.
    std::optional<std::string> m_collected;
    std::shared_ptr<const SmallFiles::File> m_kept;
    Source m_later;
    Calls m_calls;
};

} // namespace velmo::web

/*
 * Decides where WebKit keeps what pages store, and limits how much that may be. Without a home
 * folder, everything stays in memory. Otherwise the cookie file is checked before the manager is
 * made, and again through dropHoardedCookies(), while isTooLarge() and clear() serve the engine's
 * regular check of the disk.
 */
#include "engine/storage.h"

#include "base/files.h"

#include <filesystem>

namespace velmo::web {

namespace {

namespace fs = std::filesystem;

/// For the apps and updates that share the disk. Pages that have stored little are not to blame.
constexpr uintmax_t leastRoom = 100'000'000, littleEnough = 20'000'000;

/// Ordinary sites' take a hundredth. The network process reads them all when it starts, for seconds.
constexpr uintmax_t mostCookies = 4'000'000;

uintmax_t sizeOf(const std::string &folder)
{
    uintmax_t size = 0;
    std::error_code error;
    // A folder that can't be opened gives the end iterator at once and so a size of 0.
    for (fs::recursive_directory_iterator entry(folder, error), end; entry != end; entry.increment(error)) {
        // Files may vanish during the walk. Their errors are kept apart, so they don't disturb it,
        // and a failed file_size() gives the largest number, which is -1 as intmax_t and counts as
        // 0.
        std::error_code gone;
        if (entry->path().filename() == "WebKitCache") // WebKit bounds it itself.
            entry.disable_recursion_pending();
        else if (entry->is_regular_file(gone))
            size += std::max<intmax_t>(0, entry->file_size(gone));
    }
    return size;
}

std::string cookieFile(const std::string &home)
{
    return home + "/cookies.sqlite";
}

void dropHoardedCookiesOf(const std::string &home)
{
    std::error_code error;
    // A missing file also has the largest number for a size, so the error has to be checked as
    // well.
    if (fs::file_size(cookieFile(home), error) > mostCookies && !error) {
        logLine("Pages have stored too many cookies. They are dropped");
        fs::remove(cookieFile(home), error);
        fs::remove(cookieFile(home) + "-journal", error);
    }
}

WebKitWebsiteDataManager *makeManager(const std::string &home)
{
    if (home.empty())
        return webkit_website_data_manager_new_ephemeral();
    dropHoardedCookiesOf(home);
    WebKitWebsiteDataManager *manager =
        webkit_website_data_manager_new("base-data-directory", (home + "/data").c_str(),
                                        "base-cache-directory", (home + "/cache").c_str(), nullptr);
    webkit_website_data_manager_set_persistent_credential_storage_enabled(manager, false);
    webkit_cookie_manager_set_persistent_storage(webkit_website_data_manager_get_cookie_manager(manager),
                                                 cookieFile(home).c_str(),
                                                 WEBKIT_COOKIE_PERSISTENT_STORAGE_SQLITE);
    return manager;
}

} // namespace

Storage::Storage(const std::string &home) : m_home(home), m_manager(makeManager(home)) {}

bool Storage::isTooLarge() const
{
    std::error_code error;
    // Both limits must be passed: with 90 MB free, 30 MB stored is too much, but 10 MB isn't. The
    // costly walk through the folder comes last and is skipped while there is room. If space()
    // fails, it reports the largest number, which counts as enough.
    return !m_home.empty() && fs::space(m_home, error).available < leastRoom && sizeOf(m_home) > littleEnough;
}

void Storage::dropHoardedCookies() const
{
    dropHoardedCookiesOf(m_home);
}

void Storage::clear(std::function<void()> cleared)
{
    // With m_since set, the first call drops what was stored since then and spares the cookies. It
    // is 0 afterwards, so a later call drops everything, cookies included.
    const gint64 since = std::exchange(m_since, 0);
    // WebKit can't tell new cookies from old ones.
    const int kinds =
        since ? WEBKIT_WEBSITE_DATA_ALL & ~WEBKIT_WEBSITE_DATA_COOKIES : WEBKIT_WEBSITE_DATA_ALL;
    // WebKit takes a span back from now, in microseconds, and 0 for all time: if m_since is
    // 5,000,000 and the clock 65,000,000, the last minute is cleared.
    webkit_website_data_manager_clear(m_manager.get(), WebKitWebsiteDataTypes(kinds),
                                      since ? g_get_monotonic_time() - since : 0, m_calls.cancellable(),
                                      Calls::ready, m_calls.then([cleared](GAsyncResult *) { cleared(); }));
}

} // namespace velmo::web

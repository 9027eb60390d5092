/*
 * Handles stream addresses as text: reads the player's options out of the fragment, resolves
 * references through libcurl and shortens addresses for the log. Both resolve() and loggable()
 * pass their text through escaped() first.
 */
#include "address.h"

#include "text.h"

#include <curl/curl.h>

#include <memory>

namespace velmo::hls {

namespace {

// Leaves '%' as it is, so escapes that are already there survive. A space, byte 0x20, becomes
// "%20" from its two halves 2 and 0.
std::string escaped(std::string_view reference)
{
    constexpr char digits[] = "0123456789ABCDEF";
    std::string text;
    for (const unsigned char byte : reference) {
        if (byte > ' ' && byte < 0x7F)
            text += char(byte);
        else
            text += {'%', digits[byte >> 4], digits[byte & 15]};
    }
    return text;
}

} // namespace

Options Options::of(std::string_view url)
{
    constexpr int mostSeconds = 4'000'000;
    Options options;
    takeUntil(url, '#');
    while (!url.empty()) {
        std::string_view value = takeUntil(url, '&');
        const std::string_view name = takeUntil(value, '=');
        if (name == "quality")
            options.mostBitRate = value == "low"    ? 0
                                  : value == "high" ? UINT64_MAX
                                                    : toNumber<uint64_t>(value, 0, UINT64_MAX);
        else if (name == "seek")
            options.seek = value == "1";
        else if (name == "start")
            options.start = toNumber(value, 0, mostSeconds);
        else if (name == "preroll")
            options.preRoll = toNumber(value, 0, mostSeconds).value_or(0);
    }
    return options;
}

std::string resolve(std::string_view reference, const std::string &base)
{
    const std::unique_ptr<CURLU, void (*)(CURLU *)> url(curl_url(), curl_url_cleanup);
    const std::string target = escaped(takeUntil(reference, '#'));
    char *whole = nullptr;
    // With the base set first, libcurl resolves the second address against it; without a base, the
    // reference has to be absolute.
    if ((!base.empty() && curl_url_set(url.get(), CURLUPART_URL, base.c_str(), 0) != CURLUE_OK) ||
        curl_url_set(url.get(), CURLUPART_URL, target.c_str(), 0) != CURLUE_OK ||
        curl_url_get(url.get(), CURLUPART_URL, &whole, 0) != CURLUE_OK)
        return {};
    const std::string resolved = whole;
    curl_free(whole);
    // The check is on the result, since a reference may bring a scheme of its own.
    return resolved.rfind("http://", 0) == 0 || resolved.rfind("https://", 0) == 0 ? resolved : std::string();
}

std::string loggable(std::string_view url)
{
    std::string text = escaped(url.substr(0, url.find_first_of("?#")));
    if (const size_t host = text.find("//"); host != text.npos) {
        const size_t at = text.rfind('@', text.find('/', host + 2));
        if (at != text.npos && at > host)
            text.erase(host + 2, at - host - 1);
    }
    return text;
}

} // namespace velmo::hls

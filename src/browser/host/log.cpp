/*
 * Builds log texts and masks parts of addresses in them.
 */
#include "log.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>

namespace velmo::browser {

std::string format(const char *pattern, ...)
{
    va_list arguments;
    va_start(arguments, pattern);
    char *text = nullptr;
    const int length = vasprintf(&text, pattern, arguments);
    va_end(arguments);
    // The text is undefined after a failure, so the bare pattern has to do.
    if (length < 0)
        return pattern;
    std::string result(text, length);
    std::free(text);
    return result;
}

std::string withoutSecrets(std::string text)
{
    if (const size_t query = text.find_first_of("?#"); query != text.npos)
        text.replace(query + 1, text.npos, "***");
    const size_t scheme = text.find("://");
    if (const size_t at = text.rfind('@'); at != text.npos && scheme < at && text.find('/', scheme + 3) > at)
        text.replace(scheme + 3, at - scheme - 3, "***");
    return text;
}

} // namespace velmo::browser

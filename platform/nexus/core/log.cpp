#include "core/log.h"

#include <cstdio>
#include <syslog.h>
#include <system_error>

namespace velmo::nexus {

void logFailure(const std::string &text)
{
    std::fprintf(stderr, "nexus: %s\n", text.c_str());
    syslog(LOG_ERR, "nexus: %s", text.c_str());
}

void logSystemFailure(const std::string &text)
{
    const int error = errno;
    logFailure(text + ": " + std::generic_category().message(error));
}

} // namespace velmo::nexus

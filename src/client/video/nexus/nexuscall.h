#pragma once

#include <basekit/logger.h>
#include <nexus/types.h>

namespace velmo {

/// Whether a call of the chip went well; logs it when not.
inline bool succeeded(NEXUS_Error result, const char *call, LOG_LEVEL_TYPE level = LOG_LEVEL_ERROR)
{
    if (result != NEXUS_SUCCESS)
        logAt(level, __FILE__, __LINE__) << call << "failed. Nexus code: " << result;
    return result == NEXUS_SUCCESS;
}

/// Whether a call of the chip gave a handle; logs it when not.
inline bool succeeded(const void *handle, const char *call)
{
    if (!handle)
        logError() << call << "failed";
    return handle;
}

} // namespace velmo

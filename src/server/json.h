#pragma once

#include <cjson/cJSON.h>

#include <memory>

namespace velmo {

struct JsonDeleter {
    void operator()(cJSON *json) const { cJSON_Delete(json); }
};
using Json = std::unique_ptr<cJSON, JsonDeleter>;

/// Null when the object has no member of exactly this name; cJSON's type tests accept null.
inline const cJSON *member(const cJSON *object, const char *name)
{
    return cJSON_GetObjectItemCaseSensitive(object, name);
}

} // namespace velmo

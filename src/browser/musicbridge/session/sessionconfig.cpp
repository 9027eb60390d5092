#include "sessionconfig.h"

SessionConfig::SessionConfig()
{
    offer("userAgent", userAgent);
    offer("compressPlaylists", compressPlaylists);
    offer("dontSaveMetadataForPlaylists", dontSaveMetadataForPlaylists);
    offer("initiallyUnloadPlaylists", initiallyUnloadPlaylists);
    offer("proxy", proxy);
    offer("proxyUsername", proxyUsername);
    offer("proxyPassword", proxyPassword, true);
}

void SessionConfig::offer(const char *name, bool &field)
{
    _attribute_set(name, [&field](jspp::parameter_context &value) { field = value.boolean(0); });
    _attribute_get(name, [&field](jspp::result_context &result) { result.return_boolean(field); });
}

void SessionConfig::offer(const char *name, std::string &field, bool isSecret)
{
    _attribute_set(name, [&field](jspp::parameter_context &value) { field = value.string(0); });
    _attribute_get(name, [&field, isSecret](jspp::result_context &result) {
        result.return_string(isSecret ? "" : field);
    });
}

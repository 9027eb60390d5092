#pragma once

#include "jspp/interface.h"

/// What a page chooses before it creates the session. One in a process; on the engine's thread.
class SessionConfig : public jspp::interface {
public:
    SessionConfig();

    std::string userAgent = "User-Agent string";
    bool compressPlaylists = false;
    bool dontSaveMetadataForPlaylists = false;
    bool initiallyUnloadPlaylists = false;
    std::string proxy;
    std::string proxyUsername;
    /// No page can read it.
    std::string proxyPassword;

private:
    void offer(const char *name, bool &field);
    void offer(const char *name, std::string &field, bool isSecret = false);
};

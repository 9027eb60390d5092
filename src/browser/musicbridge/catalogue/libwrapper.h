#pragma once

#include <musicservice/api.h>

/// Owns the library's session. The session object, the factory and every wrapper share it, so that no handle
/// outlasts its session.
class LibWrapper {
public:
    explicit LibWrapper(sp_session *session) : spotify_session(session) {}
    LibWrapper(const LibWrapper &) = delete;

    ~LibWrapper()
    {
        sp_session_logout(spotify_session);
        sp_session_release(spotify_session);
    }

    sp_session *const spotify_session;
};

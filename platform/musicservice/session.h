#pragma once

#include "catalogue.h"
#include "player.h"

/// One in a process, on the program's thread.
struct sp_session {
    explicit sp_session(const sp_session_config &config);

    /// Null while there is none. Links and playlists find their session by it.
    static sp_session *current;

    /// Runs the task when the events are next processed.
    void post(std::function<void()> task);
    void processEvents();

    /// Calls one of the program's callbacks, if it has that one.
    template <class Callback, class... Arguments>
    void call(Callback callback, Arguments... arguments)
    {
        if (callbacks.*callback)
            (callbacks.*callback)(this, arguments...);
    }

    const sp_session_callbacks callbacks;
    /// Holds the remembered name and its token.
    const std::string loginFile;
    velmo::music::Catalogue catalogue;
    velmo::music::Player player;

    /// Who is logged in.
    sp_user *user = nullptr;
    /// Who has given the right password but has licences to accept, and wants to be remembered.
    sp_user *applicant = nullptr;
    bool remembersApplicant = false;
    /// Counts logins and logouts, so that a login still on its way can be overtaken.
    unsigned attempt = 0;
    bool hasTrack = false;

private:
    std::vector<std::function<void()>> m_tasks;
};

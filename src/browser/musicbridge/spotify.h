#pragma once

#include "jspp/eventdispatcher.h"

class Session;

/// The root of all that pages see: the session, the class objects and the enumerations. One in a process.
class Spotify : public jspp::event_dispatcher {
public:
    Spotify();
    ~Spotify() override;

    void nativeProcessing();
    void pause();

private:
    void offer(const std::string &name, opera::shared_ptr<jspp::interface> member);

    opera::shared_ptr<Session> m_session;
};

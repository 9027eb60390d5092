#pragma once

#include "ijsonrpcserver.h"

#include <QObject>

#include <chrono>

namespace velmo {

/// Puts a server on a TCP port of every IPv4 address, for as long as it lives. Requests and answers are bare
/// JSON texts, and the methods run on this object's thread, which never waits for a client.
class JsonTcpBroker : public QObject, public IJsonBroker {
    Q_OBJECT

public:
    /// Then a client that has never said anything is sent away. Tests shorten it.
    static inline std::chrono::milliseconds longestSilence{std::chrono::minutes(1)};

    /// The server must outlive the broker. A port that is taken is only logged.
    JsonTcpBroker(IJsonRpcServer *server, short port, QObject *parent = nullptr);
    ~JsonTcpBroker() override;

private:
    class Listener;

    void incomingConnection(int socket);
    /// If there is none, takes it from the address with most connections, so nobody can shut the others out.
    void makeRoom();

    IJsonRpcServer *m_server;
    Listener *m_listener;
};

} // namespace velmo

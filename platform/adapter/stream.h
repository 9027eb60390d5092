#pragma once

#include <air/multiplex.h>

#include <QTcpSocket>

#include <optional>

namespace velmo::adapter {

/// One viewer's connection: an endless transport stream of one programme at a time. A child of its socket.
class Stream : public QObject {
public:
    Stream(QTcpSocket *socket, const air::Channel &channel);

    /// The stream goes on with this programme, under a new version of its PAT.
    void carry(const air::Channel &channel);
    /// Sends what has come due since the last call, or with `lose` lets it pass.
    void flow(bool lose);

private:
    QTcpSocket &m_socket;
    air::Station m_station;
    std::optional<air::Multiplex> m_multiplex;
    air::Time m_sentUntil;
};

} // namespace velmo::adapter

#pragma once

#include <kvtree/json.h>
#include <rpcline/jsonsplitter.h>
#include <support/testing.h>

#include <QTcpSocket>

namespace velmo::test {

/// A remote-control app with one connection to port 4715. The event loop runs while it waits.
class Phone {
public:
    /// Waits until somebody listens there.
    Phone();

    void send(const QByteArray &bytes);
    /// The next answer; null when the connection has ended instead.
    json::Value answer();

    /// The parameters are JSON text. Answers the result, or "error: MESSAGE".
    QVariant call(const QString &method, const QString &params = {});
    static QByteArray request(const QString &method, const QString &params = {}, int id = 1);

    QTcpSocket &socket() { return m_socket; }

private:
    QTcpSocket m_socket;
    JsonSplitter m_splitter;
};

} // namespace velmo::test

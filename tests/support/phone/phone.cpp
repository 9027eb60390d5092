/*
 * Speaks JSON-RPC over one TCP connection, whose byte stream m_splitter cuts into messages.
 * Calling goes through request(), send() and answer() in turn. An answer is simply the next
 * message, whatever its id, so each reply has to be taken before the next call.
 */
#include "phone.h"

#include <QHostAddress>

namespace velmo::test {

Phone::Phone()
{
    EXPECT_TRUE(waitUntil([this] {
        m_socket.connectToHost(QHostAddress::LocalHost, 4715);
        return m_socket.waitForConnected();
    }));
    m_socket.setSocketOption(QAbstractSocket::LowDelayOption, true);
}

void Phone::send(const QByteArray &bytes)
{
    m_socket.write(bytes);
    m_socket.flush();
}

json::Value Phone::answer()
{
    std::optional<QByteArray> text;
    EXPECT_TRUE(waitUntil([&] {
        if (m_socket.bytesAvailable() > 0)
            m_splitter.append(m_socket.readAll());
        // Tried even when no new bytes came, as an earlier read may have brought several messages
        // at once.
        text = m_splitter.take();
        return text || m_socket.state() != QAbstractSocket::ConnectedState;
    })) << "no answer";
    json::Value answer;
    EXPECT_TRUE(!text || json::Reader().parse(*text, answer));
    return answer;
}

QVariant Phone::call(const QString &method, const QString &params)
{
    send(request(method, params));
    const json::Value reply = answer();
    if (reply.isMember("error"))
        return "error: " + reply.get("error").get("message").asQString();
    return reply.get("result").toQVariant();
}

QByteArray Phone::request(const QString &method, const QString &params, int id)
{
    // One arg() call fills all places in a single pass, so a "%1" within the parameters stays as
    // it is.
    return QStringLiteral(R"({"jsonrpc":"2.0","id":%1,"method":"%2"%3})")
        .arg(QString::number(id), method, params.isEmpty() ? params : R"(,"params":)" + params)
        .toUtf8();
}

} // namespace velmo::test

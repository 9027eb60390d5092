/*
 * Answers JSON requests over UDP on the local host. Each datagram is first recorded by action and
 * queued with its sender's port, then answered from a table that tests may change. Keeping the two
 * steps apart lets a test hold the answers back and release them later in their order of arrival.
 */
#include "fakedisplayserver.h"

#include <QJsonDocument>
#include <QNetworkDatagram>

#include <gtest/gtest.h>

namespace velmo::test {

FakeDisplayServer::FakeDisplayServer()
{
    // The port is fixed, so two of these cannot live at once.
    EXPECT_TRUE(m_socket.bind(QHostAddress::LocalHost, 15900));
    QObject::connect(&m_socket, &QUdpSocket::readyRead, [this] { serve(); });
    answers["get_resolutions"] = R"({"success": true, "resolutions": ["1080p", "720p", "480p"]})";
    answers["get_3d_modes"] = R"({"success": true, "modes": []})";
    answers["get_television"] = R"({"success": true, "on": true})";
    showMode(0, "2d");
}

void FakeDisplayServer::showMode(int resolution, const QByteArray &mode3d)
{
    answers["get_current_resolution"] =
        R"({"success": true, "resolution": )" + QByteArray::number(resolution) + "}";
    answers["get_current_3d_mode"] = R"({"success": true, "mode": ")" + mode3d + "\"}";
}

void FakeDisplayServer::resume()
{
    // Must be cleared first, or serve() would leave the queue as it is.
    hangs = false;
    serve();
}

void FakeDisplayServer::serve()
{
    // Reads until nothing is pending, since QUdpSocket does not signal again while a datagram is
    // left unread.
    while (m_socket.hasPendingDatagrams()) {
        const QNetworkDatagram datagram = m_socket.receiveDatagram();
        QVariantMap request = QJsonDocument::fromJson(datagram.data()).toVariant().toMap();
        const QString action = request.take("action").toString();
        m_requests[action] << request;
        m_unanswered << std::pair(action, quint16(datagram.senderPort()));
    }
    while (!hangs && !m_unanswered.isEmpty()) {
        const auto [action, port] = m_unanswered.takeFirst();
        // The table is read when answering, so a change made during a hang also applies to
        // requests that were already waiting. A zero byte ends each answer.
        m_socket.writeDatagram(answers.value(action, R"({"success": true})") + '\0', QHostAddress::LocalHost,
                               port);
    }
}

} // namespace velmo::test

#include "requests.h"

#include <QEventLoop>
#include <QNetworkDatagram>
#include <QTimer>
#include <QUdpSocket>

namespace velmo::test {

QByteArray exchangeWithServer(const QByteArray &datagram)
{
    QUdpSocket socket;
    socket.bind(QHostAddress::LocalHost);
    socket.writeDatagram(datagram, QHostAddress::LocalHost, 15900);

    // The event loop goes on reading what server prints, which would stop it once the pipe is full.
    QEventLoop loop;
    QObject::connect(&socket, &QUdpSocket::readyRead, &loop, &QEventLoop::quit);
    QTimer::singleShot(20000, &loop, &QEventLoop::quit);
    loop.exec();
    return socket.receiveDatagram().data();
}

QByteArray askServer(const QByteArray &action, const QByteArray &members)
{
    const QByteArray request =
        R"({"action":")" + action + '"' + (members.isEmpty() ? "" : ",") + members + '}';
    return exchangeWithServer(request).constData();
}

bool tellServer(const QByteArray &action, const QByteArray &members)
{
    return askServer(action, members) == R"({"success":true})";
}

} // namespace velmo::test

#include "requests.h"

#include <QNetworkDatagram>
#include <QUdpSocket>

namespace velmo::test {

QByteArray exchangeWithServer(const QByteArray &datagram)
{
    QUdpSocket socket;
    socket.writeDatagram(datagram, QHostAddress::LocalHost, 15900);
    return socket.waitForReadyRead(20000) ? socket.receiveDatagram().data() : QByteArray();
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

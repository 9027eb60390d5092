/*
 * Derives the serial number, which is also the client id, from the Ethernet hardware address that
 * the kernel reports.
 */
#include "deviceinfo.h"

#include <cstring>
#include <net/if.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

namespace velmo {

namespace {

QByteArray hardwareAddress(const char *interface)
{
    QByteArray address(6, 0);
    const int socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    if (socket < 0)
        return address;
    ifreq request{};
    // The name has to fit into IFNAMSIZ bytes with its terminator; "eth0" takes five.
    std::strcpy(request.ifr_name, interface);
    // The length is passed because an address may contain zero bytes.
    if (ioctl(socket, SIOCGIFHWADDR, &request) == 0)
        address = QByteArray(request.ifr_hwaddr.sa_data, address.size());
    close(socket);
    return address;
}

} // namespace

DeviceInfo::DeviceInfo(QObject *parent)
    : QObject(parent), m_serialNumber(hardwareAddress("eth0").toHex().toUpper())
{
}

} // namespace velmo

#include "moc_deviceinfo.cpp"

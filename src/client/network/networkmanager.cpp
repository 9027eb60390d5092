/*
 * Registers two enums with Qt by their qualified names, so that queued signals and variants can
 * carry them.
 */
#include "networkmanager.h"

namespace velmo {

NetworkManager::NetworkManager(QObject *parent) : QObject(parent)
{
    qRegisterMetaType<InterfaceType>("NetworkManager::InterfaceType");
    qRegisterMetaType<IpAddrType>("NetworkManager::IpAddrType");
}

} // namespace velmo

#include "moc_networkmanager.cpp"

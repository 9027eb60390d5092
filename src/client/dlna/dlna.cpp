/*
 * Brings the box onto the home network and keeps the map of media servers. start() sets up the
 * DIAL service, the kit, the player and the renderer in that order and only then starts the kit;
 * stop() takes them down. The player's callbacks lead to dmsAdded() and dmsRemoved(), which change
 * the map under m_serversMutex and emit their signals without it. Readers look a device up by its
 * UDN under the same mutex.
 */
#include "dlna.h"

#include "device/deployment.h"
#include "dialhttpresponder.h"
#include "dlnarenderer.h"

#include <basekit/logger.h>
#include <bdlna/dmp.h>

#include <QNetworkInterface>

namespace velmo {

namespace {

/// The hardware address of the first interface that is up, as twelve digits; empty without one.
QString findMacText()
{
    // The first match decides, even when its hardware address is empty; callers treat that like
    // having no interface.
    for (const QNetworkInterface &interface : QNetworkInterface::allInterfaces()) {
        const auto flags = interface.flags();
        if (interface.isValid() && !(flags & QNetworkInterface::IsLoopBack) &&
            (flags & (QNetworkInterface::IsUp | QNetworkInterface::IsRunning)))
            return interface.hardwareAddress().remove(':');
    }
    return {};
}

// The last four digits tell several boxes apart by name: 001122AABBCC gives "Velmo TV [bbcc]".
BUPnPDeviceInfo dmrDeviceInfo(const QString &macText)
{
    const QString deviceName = "Velmo TV";
    const QString suffix = macText.isEmpty() ? QString() : " [" + macText.right(4).toLower() + ']';
    QString udn = "uuid:e6c09686-bfd3-4ad6-bd27-de6042da1290";
    // "uuid:" takes 5 characters and the first four groups with their dashes 24, so the last group
    // of twelve digits starts at 29. With a shorter text the UDN stays as it is above.
    if (macText.size() >= 12)
        udn.replace(29, 12, macText.left(12));

    BUPnPDeviceInfo info;
    info.friendlyName = QString(deviceName + suffix).toStdString();
    info.manufacturer = "Velmo";
    info.manufacturerUrl = "https://" + Deployment::current().organizationDomain.toStdString();
    info.modelDescription = info.modelName = deviceName.toStdString();
    info.modelNumber = "1";
    info.udn = udn.toStdString();
    info.icons = {{120, 120, 24, "/opt/velmo/etc/velmo_logo_120.jpg", "image/jpeg"},
                  {240, 240, 24, "/opt/velmo/etc/velmo_logo_240.jpg", "image/jpeg"}};
    // Must fit the paths that DialHttpResponder answers.
    info.dialServiceUrl = "/apps/";
    info.dialServicePort = DialHttpResponder::port;
    return info;
}

} // namespace

// Defined here because the header only declares the types that the unique pointers hold.
Dlna::Dlna() = default;

Dlna::~Dlna()
{
    stop();
}

bool Dlna::start()
{
    logInfo() << "Starting DLNA";
    // Makes a second start() a restart, with fresh handles and an empty server map.
    stop();
    m_dialServer = std::make_unique<DialHttpResponder>();

    BDlna_OpenSettings settings;
    BDlna_GetDefaultOpenSettings(&settings);
    settings.waitOnStop = true;
    if (const int error = BDlna_Initialize(&settings)) {
        logError() << "BDlna_Initialize failed, error" << error;
        return false;
    }
    createPlayer();
    // Kept so that onNetworkUp() can see whether the renderer was named without an address.
    m_macText = findMacText();
    m_renderer = std::make_unique<DlnaRenderer>(dmrDeviceInfo(m_macText));
    if (const int error = BDlna_Start()) {
        logError() << "BDlna_Start failed, error" << error;
        BDlna_Uninitialize();
        return false;
    }

    m_started = true;
    // Read back after the start, so that the log shows the settings in use.
    BDlna_GetSettings(&settings);
    logInfo() << "dlna started, interface"
              << (settings.interfaces.empty() ? "" : settings.interfaces[0].c_str()) << "port"
              << settings.port << "refresh period" << settings.refreshPeriod << "number of interfaces"
              << settings.interfaces.size();
    return true;
}

void Dlna::createPlayer()
{
    BDlna_DmpSettings settings;
    BDlna_Dmp_GetDefaultSettings(&settings);
    // The callbacks are plain function pointers and can't capture this, so it travels as their
    // context.
    settings.context = this;
    settings.serverAdded = [](void *self, const char *udn) { static_cast<Dlna *>(self)->dmsAdded(udn); };
    settings.serverRemoved = [](void *self, const char *udn) { static_cast<Dlna *>(self)->dmsRemoved(udn); };
    settings.propertyChanged = [](void *, const char *udn, const char *service, const char *variable) {
        logInfo() << "dms property changed" << udn << service << variable;
    };
    m_dmpHandle = BDlna_Dmp_Create(&settings);
}

void Dlna::stop()
{
    logInfo() << "Stopping DLNA";
    // The player goes first, so that leaving the network is not reported server by server.
    if (BDlna_Dmp *dmp = m_dmpHandle.exchange(nullptr)) {
        // The handle is already null here, so getDmpHandle() no longer gives it out and a second
        // stop() skips this block.
        BDlna_Dmp_Destroy(dmp);
        const std::lock_guard lock(m_serversMutex);
        for (BUPnPRemoteDevice *device : std::exchange(m_servers, {}))
            BDlna_Dmp_DestroyDevice(device);
    }
    // Its destructor still calls the kit, so it goes before the kit is shut down.
    m_renderer.reset();
    // Only a start() that got to its end is undone here.
    if (std::exchange(m_started, false)) {
        BDlna_Stop();
        BDlna_Uninitialize();
    }
    m_dialServer.reset();
    logInfo() << "DLNA stopped";
}

void Dlna::onNetworkUp()
{
    // Name and UDN are fixed when the renderer is created, so an address that comes later takes a
    // restart. Does nothing while stopped.
    if (m_started && m_macText.isEmpty() && !findMacText().isEmpty())
        start();
    else if (m_started)
        BDlna_Dmc_SearchDevices();
}

void Dlna::dmsAdded(const char *udn)
{
    // Takes the mutex itself and so must not be called with the mutex held.
    if (getDeviceHandle(udn)) {
        logError() << "server with uuid" << udn << "already known";
        return;
    }
    BUPnPRemoteDevice *device = BDlna_Dmp_CreateDevice(udn);
    BUPnPDeviceInfo info;
    BDlna_Dmp_GetDeviceInfo(m_dmpHandle, device, &info);
    logInfo() << "Added server"
              << "name" << info.friendlyName.c_str() << "uuid" << udn;
    {
        // Released before the signal: a slot that runs directly may call devices(), which locks
        // the same mutex and would wait forever.
        const std::lock_guard lock(m_serversMutex);
        m_servers.insert(udn, device);
    }
    emit deviceAdded(udn);
}

void Dlna::dmsRemoved(const char *udn)
{
    std::unique_lock lock(m_serversMutex);
    // Out of the map first, so that nobody finds the device any more, and destroyed only after the
    // signal. An unknown UDN gives null.
    BUPnPRemoteDevice *device = m_servers.take(udn);
    lock.unlock();
    if (!device) {
        logWarning() << "server with uuid" << udn << "is not known";
        return;
    }
    logInfo() << "Removed server"
              << "uuid" << udn;
    emit deviceRemoved(udn);
    BDlna_Dmp_DestroyDevice(device);
}

QList<DlnaDevice> Dlna::devices() const
{
    // Held for the whole loop: dmsRemoved() needs it to take a device out before destroying it, so
    // no device vanishes while it is read. One whose information can't be had is left out.
    const std::lock_guard lock(m_serversMutex);
    QList<DlnaDevice> devices;
    for (BUPnPRemoteDevice *device : m_servers) {
        BUPnPDeviceInfo info;
        if (BDlna_Dmp_GetDeviceInfo(m_dmpHandle, device, &info) == BDlna_Error_eSuccess)
            devices.append({info.udn.c_str(), info.friendlyName.c_str(),
                            info.icons.empty() ? "" : info.icons[0].url.c_str()});
    }
    return devices;
}

BUPnPRemoteDevice *Dlna::getDeviceHandle(const QString &udn) const
{
    const std::lock_guard lock(m_serversMutex);
    return m_servers.value(udn);
}

} // namespace velmo

#include "moc_dlna.cpp"

/*
 * Talks to a tuning adapter through the DLNA library and turns the results into plain values. An
 * adapter is read in two steps: its device description, whose name decides whether it is an
 * adapter at all, then the one entry that it lists, which carries the channels and the stream's
 * address. Failures are logged here and reach the caller as an empty optional, an outcome or
 * fields left empty; nothing is kept between calls.
 */
#include "adaptercalls.h"

#include "dlna/dlna.h"
#include "http/httpresponseheader.h"

#include <basekit/logger.h>
#include <bdlna/dmp.h>

#include <memory>

namespace velmo {

namespace {

constexpr char adapterNamePrefix[] = "XFINITY Video Service";

// Fills info as far as it gets: the channels are set before the address is looked at, so they may
// be there even when this returns false.
bool getServerInfo(Dlna &dlna, const QString &uuid, EdtaDeviceInfo &info)
{
    const QList<DlnaFileInfo> entries = dlna.browse(uuid, {});
    if (entries.size() != 1) {
        logError() << "unexpected number of resources available from edta dms" << entries.size();
        return false;
    }
    // The deleter frees the object on every early return below; it isn't called for a null
    // pointer.
    const std::unique_ptr<BDlna_Didl, void (*)(BDlna_Didl *)> didl(BDlna_Didl_Create(), BDlna_Didl_Destroy);
    BUPnPRemoteDevice *device = dlna.getDeviceHandle(uuid);
    if (!didl || !device) {
        logError() << (didl ? "no device handle" : "BDlna_Didl_Create failed");
        return false;
    }
    if (const int error =
            BDlna_Dmp_BrowseMetaData(dlna.getDmpHandle(), device, entries[0].objectId.toUtf8(), didl.get())) {
        logError() << "BDlna_Dmc_BrowseMetaData failed, error" << error;
        return false;
    }

    const QString channels = BDlna_Didl_GetChannelList(didl.get(), 0);
    logInfo() << "channels" << channels;
    // "5,12,300" becomes three entries in the same order.
    info.channels = channels.split(',');

    const char *protocolInfo = BDlna_Didl_GetProtocolInfo(didl.get(), 0);
    if (!protocolInfo) {
        logError() << "no protocol info";
        return false;
    }
    logInfo() << "received" << info.channels.size() << "channels";
    logInfo() << "protocol info" << protocolInfo;

    const char *uri = BDlna_Didl_GetContentUri(didl.get(), 0);
    if (!uri) {
        logError() << "no uri";
        return false;
    }
    // The player would as readily open a file of the box.
    if (const QUrl url(uri); url.scheme() == "http" || url.scheme() == "https")
        info.url = url;
    logInfo() << "edta uri" << info.url;
    return !info.url.isEmpty();
}

} // namespace

std::optional<EdtaDeviceInfo> readAdapter(Dlna &dlna, const QString &uuid)
{
    BUPnPRemoteDevice *device = dlna.getDeviceHandle(uuid);
    BUPnPDeviceInfo description;
    if (BDlna_Dmp_GetDeviceInfo(dlna.getDmpHandle(), device, &description) != 0) {
        logError() << "unable to get dms device info";
        return std::nullopt;
    }
    // Four numbers of up to three digits and three dots make 15 characters, and one byte is left
    // for the terminator.
    char address[16] = {};
    BDlna_Dmp_GetDeviceIpAddress(dlna.getDmpHandle(), device, address, sizeof address);
    logInfo() << "dms device" << uuid << "added" << description.friendlyName.c_str() << "sn"
              << description.serialNumber.c_str() << "udn" << description.udn.c_str() << "upc"
              << description.upc.c_str() << "ip addr" << address;

    EdtaDeviceInfo info;
    info.name = QString::fromStdString(description.friendlyName);
    if (!info.name.startsWith(adapterNamePrefix))
        return std::nullopt;
    logInfo() << "edta device";
    // The result is not needed: an adapter that has no stream yet is still listed, and
    // Edta::getEdtaInfo() has it read again while its address is empty.
    getServerInfo(dlna, uuid, info);
    return info;
}

TuneReply sendTune(const Dlna &dlna, const QString &uuid, int channel, int connectionId)
{
    BUPnPRemoteDevice *device = dlna.getDeviceHandle(uuid);
    if (!device)
        return {TuneReply::NoDevice};

    TuneReply reply;
    char header[1024] = {};
    // Keeps the last of the 1024 zeroed bytes out of the count, so that a header of the full 1023
    // bytes is still terminated when it is parsed.
    size_t length = sizeof header - 1;
    const int error = BDlna_Dmp_VpopTune(dlna.getDmpHandle(), device, channel, connectionId, &reply.status,
                                         header, &length);
    // Parsed before the error is looked at, so that the log shows the phrase for a failed tune
    // too.
    reply.reasonPhrase = HttpResponseHeader(header).reasonPhrase();
    logInfo() << "reason phrase for tune action" << reply.reasonPhrase << "status" << reply.status;
    if (error) {
        logError() << "failed to tune" << error;
        // A fresh reply, so status and phrase of a failed call are not passed on.
        return {TuneReply::Failed};
    }
    logInfo() << "successful tune" << reply.status;
    return reply;
}

std::optional<QString> askConnectionIds(const Dlna &dlna, const QString &uuid)
{
    logInfo() << "call GetCurrentConnectionIDs";
    BUPnPRemoteDevice *device = dlna.getDeviceHandle(uuid);
    if (!device) {
        logError() << "null device handle";
        return std::nullopt;
    }
    BUPnPService service;
    if (const int error = BUPnPControlPoint_GetService(device, "ConnectionManager", &service)) {
        logError() << "unable to get ConnectionManager service" << error;
        return std::nullopt;
    }
    BUPnPAction *action = BUPnPService_GetAction(&service, "GetCurrentConnectionIDs");
    if (!action) {
        logError() << "unable to get action";
        return std::nullopt;
    }
    logInfo() << "invoke control point";
    if (const int error = BUPnPControlPoint_Invoke2(device, action)) {
        logError() << "invoke failed" << error;
        return std::nullopt;
    }
    std::string ids;
    if (BUPnPAction_GetStringArgument(action, 0, &ids) != 0) {
        logError() << "failed to get string arg";
        // A null text and not nullopt: Edta::getCurrentConnectionIDs() then keeps the id it has,
        // but still reports that the adapter could be asked.
        return QString();
    }
    logInfo() << "connection IDs" << ids.c_str();
    return QString::fromStdString(ids);
}

} // namespace velmo

// How Dlna reads a server's containers and items.

#include "dlna.h"
#include "local/mediatypetable.h"
#include "networkurl.h"
#include "video/mediaitem.h"

#include <basekit/logger.h>
#include <basekit/xmlutils.h>
#include <bdlna/dmp.h>

#include <climits>

namespace velmo {

namespace {

/// No screen shows more, and cleaning a title takes the square of its length.
constexpr int maxTitleLength = 500;

// One for each thread, so that a browse() elsewhere can't overwrite the result before
// lastBrowseError() is called.
thread_local int browseError = 0;

using Didl = std::unique_ptr<BDlna_Didl, decltype(&BDlna_Didl_Destroy)>;

// The pointer carries its destroy function, so the kit's object is freed on every way out of the
// callers.
Didl createDidl()
{
    return {BDlna_Didl_Create(), BDlna_Didl_Destroy};
}

// A class is a dotted path, so a part of it is searched for: object.item.videoItem.movie is a
// video. Null or another class gives Unknown, and browse() then drops the item.
LocalSource::MediaType mediaTypeOf(const char *upnpClass)
{
    static constexpr std::pair<const char *, LocalSource::MediaType> classes[] = {
        {"videoItem", LocalSource::MediaTypeVideo},
        {"imageItem", LocalSource::MediaTypePicture},
        {"audioItem", LocalSource::MediaTypeAudio},
    };
    for (const auto &[name, type] : classes) {
        if (upnpClass && strstr(upnpClass, name))
            return type;
    }
    return LocalSource::MediaTypeUnknown;
}

// Fields that are missing stay 0, so 2020-05-17 alone means midnight of that day. Text that
// doesn't begin with a date gives an invalid QDateTime. Fractions and a time zone are ignored, and
// the result counts as local time.
QDateTime parseDate(const char *text)
{
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
    sscanf(text, "%4d-%2d-%2dT %2d:%2d:%2d", &year, &month, &day, &hour, &minute, &second);
    return {QDate(year, month, day), QTime(hour, minute, second)};
}

// 1920x1080 gives 2073600. Anything that isn't two numbers around an x gives 0, which stands for
// unknown in the comparisons below. The first factor is widened so that the product can't overflow
// 32 bits.
quint64 areaOf(const QString &resolution)
{
    const QStringList sides = resolution.split('x');
    return sides.size() == 2 ? quint64(sides[0].toUInt()) * sides[1].toUInt() : 0;
}

BDlna_ProtocolInfo protocolInfo(const BDlna_Didl *didl, unsigned resource)
{
    BDlna_ProtocolInfo info;
    BDlna_Didl_ParseProtocolInfo(BDlna_Didl_GetProtocolInfo(didl, resource), &info);
    return info;
}

/// The largest resource gives the entry's address; pictures among those of a film or a song are its icon.
void readResources(const BDlna_Didl *didl, const MediaTypeTable &playable, LocalSource &source,
                   MediaItem &item)
{
    const bool picturesAreIcons =
        source.mediaType == LocalSource::MediaTypeVideo || source.mediaType == LocalSource::MediaTypeAudio;
    const unsigned count = BDlna_Didl_GetResourceCount(didl, 0);
    // A pass of its own, because the choice below needs to know about all resources before it
    // drops the first one.
    bool playsOriginal = false, playsCopy = false;
    for (unsigned index = 0; index < count; ++index) {
        const BDlna_ProtocolInfo info = protocolInfo(didl, index);
        if (!(info.isImage && picturesAreIcons) && playable.acceptsContentType(info.contentFormat.c_str()))
            (info.isConverted ? playsCopy : playsOriginal) = true;
    }

    quint64 bestArea = 0;
    // Runs from the last resource to the first, so where something is set only once, the later
    // resource wins. The decrement inside the condition ends the loop properly even for a count of
    // 0.
    for (unsigned index = count; index-- > 0;) {
        logDebug() << "protocol info" << BDlna_Didl_GetProtocolInfo(didl, index);
        const BDlna_ProtocolInfo info = protocolInfo(didl, index);
        const QUrl url = networkUrl(BDlna_Didl_GetContentUri(didl, index));
        if (info.isImage && picturesAreIcons) {
            // Keeps an icon that fillFileInfo() has already found.
            if (item.iconUrl().isEmpty())
                item.setIconUrl(url);
            continue;
        }
        // With a playable original the copies are dropped; with only a playable copy the originals
        // are. When the table accepts neither, both stay, so the entry still gets an address.
        if (info.isConverted ? playsOriginal : playsCopy && !playsOriginal)
            continue;

        // With 1920x1080 at index 0 and 640x360 at index 1, the small one comes first and sets the
        // address; then 2073600 beats 230400, and clearing the address lets the large one in.
        // Without resolutions nothing is cleared, and the first address met stays, as does one
        // that the entry brought along.
        if (const quint64 area = areaOf(BDlna_Didl_GetResolution(didl, index));
            area > bestArea && url.isValid()) {
            bestArea = area;
            source.url.clear();
        }
        if (!info.contentFormat.empty())
            source.contentType = info.contentFormat.c_str();
        // Receives the address of every resource that got this far, whether or not it became the
        // main one.
        source.alternativeUrls.append(url);
        if (source.url.isEmpty())
            source.url = url;
        // Size and duration keep the first value met that isn't 0.
        if (source.size == 0)
            source.size = BDlna_Didl_GetSize(didl, index);
        if (source.duration == 0)
            source.duration = BDlna_Didl_GetDuration(didl, index) * 1000;
    }
}

/// The smallest form of a photo that still fills a tile.
QUrl smallPicture(const BDlna_Didl *didl)
{
    // That is 57600: a form of 160x160 has 25600 and is passed over, and 640x480 is preferred to
    // 4000x3000. Forms of unknown size count as 0 and never qualify, so the result can be empty.
    constexpr quint64 tileArea = 320 * 180;
    QUrl smallest;
    quint64 smallestArea = ULLONG_MAX;
    for (unsigned index = 0; index < BDlna_Didl_GetResourceCount(didl, 0); ++index) {
        const quint64 area = areaOf(BDlna_Didl_GetResolution(didl, index));
        if (area >= tileArea && area < smallestArea) {
            smallestArea = area;
            smallest = networkUrl(BDlna_Didl_GetContentUri(didl, index));
        }
    }
    return smallest;
}

// Returns the kit's error, 0 for success, and puts the number of entries in returned. UINT_MAX
// asks for all entries in one go. The root takes two calls, and a failure of the first ends it.
int browseWhole(BDlna_DmpHandle dmp, BUPnPRemoteDevice *device, const QString &udn, const QString &objectId,
                unsigned *returned, BDlna_Didl *didl)
{
    unsigned total = 0;
    unsigned updateId = 0;
    if (!objectId.isEmpty()) {
        const int error = BDlna_Dmp_BrowseDirectChildren(dmp, device, objectId.toUtf8(), 0, UINT_MAX,
                                                         returned, &total, &updateId, didl);
        if (error)
            logError() << "BDlna_Dmc_BrowseDirectChildren failed, error" << error << "uuid" << udn;
        return error;
    }
    // Servers that fill their folders on demand don't know this number, so it limits nothing.
    unsigned children = 0;
    if (const int error = BDlna_Dmp_GetRootContainer(dmp, device, &children)) {
        logError() << "BDlna_Dmc_SubscribeRender failed, uuid" << udn << error;
        return error;
    }
    const int error =
        BDlna_Dmp_BrowseRootContainer(dmp, device, 0, UINT_MAX, returned, &total, &updateId, didl);
    if (error)
        logError() << "BDlna_Dmc_BrowseRootContainer failed, error" << error << "uuid" << udn;
    return error;
}

} // namespace

int Dlna::lastBrowseError()
{
    return browseError;
}

QList<DlnaFileInfo> Dlna::browse(const QString &udn, const QString &objectId)
{
    BUPnPRemoteDevice *device = getDeviceHandle(udn);
    if (!device) {
        logError() << "invalid uuid";
        browseError = unknownServerError;
        return {};
    }
    BDlna_Dmp_SubscribeServer(m_dmpHandle, device);
    const Didl didl = createDidl();
    unsigned returned = 0;
    // An error is only recorded. The caller needs lastBrowseError() to tell a failure from an
    // empty folder.
    browseError = browseWhole(m_dmpHandle, device, udn, objectId, &returned, didl.get());

    QList<DlnaFileInfo> entries;
    for (unsigned index = 0; index < returned; ++index) {
        const QString title = BDlna_Didl_GetTitle(didl.get(), index);
        // Cut before it is cleaned, since the cleaning is the costly part.
        DlnaFileInfo entry{XmlUtils::unprotect(title.left(maxTitleLength)),
                           BDlna_Didl_GetId(didl.get(), index),
                           BDlna_Didl_GetMediaType(didl.get(), index) == 0};
        // Folders keep the unknown type, which is why the filter below asks for isFolder first.
        if (!entry.isFolder)
            entry.mediaType = mediaTypeOf(BDlna_Didl_GetClass(didl.get(), index));
        // Without an id it would stand for the root.
        if (!entry.objectId.isEmpty() && (entry.isFolder || entry.mediaType != LocalSource::MediaTypeUnknown))
            entries.append(entry);
    }
    return entries;
}

void Dlna::fillFileInfo(const QString &udn, const QString &objectId, const MediaTypeTable &playable,
                        LocalSource *source, MediaItem &item)
{
    BUPnPRemoteDevice *device = getDeviceHandle(udn);
    if (!device) {
        logError() << "invalid uuid";
        return;
    }
    const Didl didl = createDidl();
    if (const int error = BDlna_Dmp_BrowseMetaData(m_dmpHandle, device, objectId.toUtf8(), didl.get())) {
        logError() << "BDlna_Dmc_BrowseMetaData failed, uuid" << udn << "objectId" << objectId << "error"
                   << error;
        return;
    }

    // From here on the server has answered; the earlier returns leave entry and item untouched.
    // Icons are tried in order: album art, the object's own icon, then a picture among the
    // resources.
    if (const char *date = BDlna_Didl_GetDate(didl.get(), 0))
        source->lastModified = parseDate(date);
    if (const char *albumArt = BDlna_Didl_GetAlbumArtUri(didl.get(), 0))
        item.setIconUrl(networkUrl(albumArt));
    if (item.iconUrl().isEmpty())
        item.setIconUrl(networkUrl(BDlna_Didl_GetIcon(didl.get(), 0)));
    // Goes by source->mediaType, so the caller must have set that before.
    readResources(didl.get(), playable, *source, item);
    if (source->mediaType == LocalSource::MediaTypePicture)
        item.setThumbsUrl(smallPicture(didl.get()));

    item.setSourceType(LocalSource::SOURCE_TYPE_DLNA);
    // Copied only now, because readResources() chooses address and duration. The title is the
    // entry's name, not one read here.
    item.setUrl(source->url);
    item.setTitle(source->name);
    item.setDuration(source->duration);
}

} // namespace velmo

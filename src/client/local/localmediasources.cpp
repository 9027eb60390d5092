// LocalMedia's root: the sticks and media servers, their coming and going, and the virtual URLs into them.

#include "application.h"
#include "localmedia.h"
#include "settings/localsettings.h"

#include <basekit/logger.h>
#include <mountwatch/storagemanagermodel.h>

namespace velmo {
namespace {

// Sets the type and its text together, because buildVirtualUrl() takes typeText as the scheme and
// resolveUrl() compares schemes with the same two words. Each type other than USB gets "DLNA".
void setType(LocalSource &source, LocalSource::SourceType type)
{
    source.type = type;
    source.typeText = type == LocalSource::SOURCE_TYPE_USB ? "USB" : "DLNA";
}

// The object ID stays empty, which for a server means its root container.
LocalSourcePtr rootEntry(LocalSource::SourceType type, const QString &name, const QString &mountPoint,
                         const QString &path)
{
    LocalSourcePtr entry = LocalSource::create();
    setType(*entry, type);
    entry->name = entry->pathLabel = name;
    entry->mountPoint = mountPoint;
    entry->path = path;
    entry->isFolder = true;
    return entry;
}

} // namespace

QString LocalMedia::buildVirtualUrl(const LocalSource *source)
{
    if (!source)
        return {};
    QString url = source->typeText + "://";
    if (source->type == LocalSource::SOURCE_TYPE_DLNA)
        url += source->mountPoint + '/' + source->objectId;
    else if (source->type == LocalSource::SOURCE_TYPE_USB)
        url += source->url.path(QUrl::FullyDecoded);
    return url;
}

// Turns the text of buildVirtualUrl() back into a type and a place. The other fields keep what
// they held, and on failure the source is left untouched.
bool LocalMedia::resolveUrl(const QString &virtualUrl, LocalSource *source)
{
    if (!source) {
        logError() << "source is null";
        return false;
    }
    // Without "://" indexOf() gives -1, for which left() would return the whole text. With 0 the
    // scheme is empty and ends in the error branch.
    const QString scheme = virtualUrl.left(std::max(0, virtualUrl.indexOf("://")));
    // Takes all that follows the first "://", so a second one inside a file name survives.
    const QString rest = virtualUrl.section("://", 1);
    if (scheme == "DLNA") {
        setType(*source, LocalSource::SOURCE_TYPE_DLNA);
        source->mountPoint = rest.section('/', 0, 0);
        // An object ID may hold slashes, so just the first part is split off: "uuid:1/64/a" gives
        // the mount point "uuid:1" and the object ID "64/a".
        source->objectId = rest.mid(source->mountPoint.size());
        while (source->objectId.startsWith('/'))
            source->objectId.remove(0, 1);
    } else if (scheme == "USB") {
        setType(*source, LocalSource::SOURCE_TYPE_USB);
        source->setLocalUrl(rest);
    } else {
        logError() << "unknown protocol" << scheme;
        return false;
    }
    return true;
}

LocalSources LocalMedia::usbSources() const
{
    LocalSources sources;
    for (const Partition &partition : m_storage->mountedPartitions()) {
        const QString &path = partition.mountPath;
        // A stick without a label is named after the last part of its mount path: "/media/sda1"
        // shows as "sda1".
        const QString name = partition.label.isEmpty() ? path.section('/', -1) : partition.label;
        sources.append(rootEntry(LocalSource::SOURCE_TYPE_USB, name, path, path));
    }
    return sources;
}

LocalSources LocalMedia::dlnaSources() const
{
    LocalSources sources;
    for (const DlnaDevice &device : m_dlna.devices()) {
        // An empty path is no folder's, and "/" is the root's.
        const QString name = device.name.isEmpty() || device.name == "/" ? device.id : device.name;
        // The ID serves as mount point, by which dlnaDeviceRemoved() finds the folders of a
        // server. Two servers of the same name share a path and differ in this alone.
        sources.append(rootEntry(LocalSource::SOURCE_TYPE_DLNA, name, device.id, name));
    }
    return sources;
}

void LocalMedia::updateRootDirectory()
{
    // Each kind is sorted by itself, so the sticks stay ahead of the servers. Away from the root
    // the list is stored and not shown.
    m_rootEntries = sorted(usbSources()) + sorted(dlnaSources());
    if (isAtRoot())
        showFiles(m_rootEntries);
}

void LocalMedia::partitionMounted(const Partition &partition)
{
    logDebug() << "partition mounted" << partition.mountPath;
    updateRootDirectory();
}

void LocalMedia::partitionUnmounted(const Partition &partition)
{
    logDebug() << "partition unmounted" << partition.mountPath;
    // The added slashes keep "/media/usb1" from matching a folder in "/media/usb10", and let the
    // mount path itself match.
    sourceRemoved(QString(currentFolder().path + '/').startsWith(partition.mountPath + '/'));
}

void LocalMedia::dlnaDeviceRemoved(const QString &udn)
{
    sourceRemoved(currentFolder().mountPoint == udn);
}

// The root list is rebuilt in either case, while the error is for a viewer who was inside the
// source that went.
void LocalMedia::sourceRemoved(bool holdsCurrentFolder)
{
    updateRootDirectory();
    if (holdsCurrentFolder) {
        chdirCancel();
        reportError(LocalMediaErrorDirectoryNoLongerAvailable);
    }
}

void LocalMedia::dlnaDiscoverChanged()
{
    const bool wanted = Application::instance()->localSettings()->dlnaDiscover();
    if (wanted == m_dlna.started())
        return;
    if (wanted)
        m_dlna.start();
    else
        m_dlna.stop();
    // Servers that are forgotten by stop() send no signal.
    updateRootDirectory();
}

} // namespace velmo

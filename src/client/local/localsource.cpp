/*
 * Makes, shares and copies the browser's entries, which C++ owns while QML merely displays them.
 */
#include "localsource.h"

#include <QQmlEngine>

namespace velmo {

LocalSource::LocalSource(QObject *parent) : QObject(parent)
{
    // Otherwise QML's garbage collector could delete an entry without a parent that an invoked
    // method had returned to it.
    QQmlEngine::setObjectOwnership(this, QQmlEngine::CppOwnership);
}

LocalSourcePtr LocalSource::create()
{
    // With a plain delete, an entry could vanish while one of its own signals is still being
    // delivered.
    return {new LocalSource, [](LocalSource *source) { source->deleteLater(); }};
}

// The virtual URL, the media type and the fields that only a server tells are not copied, so the
// target keeps its own.
void LocalSource::cloneFrom(const LocalSource &other)
{
    name = other.name;
    url = other.url;
    mountPoint = other.mountPoint;
    path = other.path;
    pathLabel = other.pathLabel;
    type = other.type;
    typeText = other.typeText;
    isFolder = other.isFolder;
    lastModified = other.lastModified;
    nameFilters = other.nameFilters;
    objectId = other.objectId;
}

void LocalSource::setLocalUrl(const QString &localPath)
{
    // Clearing drops the scheme and host of an earlier address. In decoded mode a "%20" or "#" in
    // a file name stands for itself.
    url.clear();
    url.setPath(localPath, QUrl::DecodedMode);
}

} // namespace velmo

#include "moc_localsource.cpp"

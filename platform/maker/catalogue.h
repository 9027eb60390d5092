#pragma once

#include <QUrl>
#include <QVariantList>

/// The apps on offer: those that the build has put on the shelf /opt/velmo/maker/apps, and in their place or
/// beside them those that somebody has put on /data/maker/apps with tools/pack-app.
namespace velmo::maker {

/// The entries, with their packages and pictures at `base` + ID + "/".
QVariantList catalogue(const QUrl &base);

/// The file that "ID/NAME" stands for; empty for a path that leaves the shelves.
QString appFile(const QString &path);

} // namespace velmo::maker

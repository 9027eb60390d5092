/*
 * Lists the apps found in two folders and maps request paths to their files. Both functions scan
 * the folders anew on each call, so an app that is added or removed shows up without a restart.
 */
#include "catalogue.h"

#include <kvtree/json.h>

#include <QDir>

namespace velmo::maker {

namespace {

/// By app id.
QMap<QString, QDir> appFolders()
{
    QMap<QString, QDir> folders;
    for (const QDir &shelf : {QDir("/opt/velmo/maker/apps"), QDir("/data/maker/apps")}) {
        // The second shelf comes later, so its folder replaces one of the same id from the first.
        for (const QString &id : shelf.entryList(QDir::Dirs | QDir::NoDotAndDotDot))
            folders[id].setPath(shelf.filePath(id));
    }
    return folders;
}

} // namespace

QVariantList catalogue(const QUrl &base)
{
    QVariantList entries;
    for (const QDir &folder : appFolders()) {
        QFile file(folder.filePath("entry.json"));
        json::Value root;
        if (!file.open(QIODevice::ReadOnly) || !json::Reader().parse(file.readAll(), root))
            continue;

        QVariantMap entry = root.toQVariant().toMap();
        // The closing slash makes the id part of the base: "icon.png" resolves to
        // ".../radio/icon.png" and not to ".../icon.png".
        const QUrl home = base.resolved(folder.dirName() + '/');
        for (const char *key : {"package", "splash"}) {
            if (const QString name = entry.value(key).toString(); !name.isEmpty())
                entry[key] = home.resolved(name).toString(QUrl::FullyEncoded);
        }
        entries << entry;
    }
    return entries;
}

QString appFile(const QString &path)
{
    const QMap<QString, QDir> folders = appFolders();
    const auto folder = folders.find(path.section('/', 0, 0));
    if (folder == folders.end() || path.split('/').contains(".."))
        return {};
    // "radio/" gives the app's index.html, and "radio/a/b.js" gives a/b.js in its folder.
    return folder->path() + '/' + path.section('/', 1) + (path.endsWith('/') ? "index.html" : "");
}

} // namespace velmo::maker

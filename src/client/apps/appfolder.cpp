#include "appfolder.h"

#include <basekit/fileutils.h>
#include <basekit/ziputils.h>

#include <QDir>

#include <fcntl.h>
#include <stdio.h>
#include <unistd.h>

namespace velmo::AppFolder {

namespace {

constexpr char draftSuffix[] = ".draft";

/// The markers are the box's own word: a package that brings one must not pass for a developer's app.
bool mark(const QString &draft)
{
    QFile marker(draft + '/' + SUCCESS_INSTALLED_FILE_NAME);
    QFile::remove(draft + '/' + LOCAL_MODE_FILE_NAME);
    return !isLocal(draft) && marker.open(QIODevice::WriteOnly) && syncfs(marker.handle()) == 0;
}

} // namespace

bool isComplete(const QString &folder)
{
    return QFile::exists(folder + '/' + SUCCESS_INSTALLED_FILE_NAME);
}

bool isLocal(const QString &folder)
{
    return !folder.isEmpty() && QFile::exists(folder + '/' + LOCAL_MODE_FILE_NAME);
}

QString draftOf(const QString &folder)
{
    const QFileInfo info(folder);
    return info.path() + "/." + info.fileName() + draftSuffix;
}

bool fillDraft(const QString &folder, const QString &package)
{
    const QString draft = draftOf(folder);
    if (FileUtils::deleteDir(draft) && ZipUtils::uncompress(package, draft + '/') && mark(draft))
        return true;
    FileUtils::deleteDir(draft);
    return false;
}

bool adoptDraft(const QString &folder)
{
    const QString draft = draftOf(folder);
    // Where the file system can exchange the two, a power cut leaves the old version or the new one.
    if (renameat2(AT_FDCWD, QFile::encodeName(draft), AT_FDCWD, QFile::encodeName(folder), RENAME_EXCHANGE) ==
        0)
        return FileUtils::deleteDir(draft), true;
    return FileUtils::deleteDir(folder) && QDir().rename(draft, folder);
}

bool remove(const QString &folder)
{
    // Its own draft may be filling just now.
    const QString removed = draftOf(draftOf(folder));
    FileUtils::deleteDir(removed);
    QDir().rename(folder, removed);
    FileUtils::deleteDir(removed);
    return !QFileInfo::exists(folder);
}

void sweepDrafts(const QString &appsFolder)
{
    const QDir folder(appsFolder);
    for (const QString &name : folder.entryList({QString(".*") + draftSuffix}, QDir::Dirs | QDir::Hidden))
        FileUtils::deleteDir(folder.filePath(name));
}

} // namespace velmo::AppFolder

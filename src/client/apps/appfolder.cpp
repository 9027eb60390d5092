#include "appfolder.h"

#include <basekit/fileutils.h>
#include <basekit/worker.h>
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

/// No app's draft is named so, since no id begins with a dot.
QString unusedName(const QString &appsFolder)
{
    for (int number = 0;; ++number) {
        const QString name = appsFolder + "/.." + QString::number(number) + draftSuffix;
        if (!QFileInfo::exists(name))
            return name;
    }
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

bool adoptDraft(const QString &folder, Worker &disk)
{
    const QString draft = draftOf(folder);
    // Where the file system can exchange the two, a power cut leaves the old version or the new one.
    if (renameat2(AT_FDCWD, QFile::encodeName(draft), AT_FDCWD, QFile::encodeName(folder), RENAME_EXCHANGE) ==
        0)
        return remove(draft, disk), true;
    return remove(folder, disk) && QDir().rename(draft, folder);
}

bool remove(const QString &folder, Worker &disk)
{
    const QString hidden = unusedName(QFileInfo(folder).path());
    if (QDir().rename(folder, hidden))
        disk.run([hidden] { FileUtils::deleteDir(hidden); });
    return !QFileInfo::exists(folder);
}

void sweepDrafts(const QString &parent, Worker &disk)
{
    const QDir folder(parent);
    for (const QString &name : folder.entryList({QString(".*") + draftSuffix}, QDir::Dirs | QDir::Hidden))
        remove(folder.filePath(name), disk);
}

} // namespace velmo::AppFolder

/*
 * Keeps a list of what is mounted below a media folder and signals the differences. Two triggers,
 * the kernel's mount table and a watch on the folder, lead to the same update, which builds the
 * list anew and compares it with the previous one.
 */
#include <mountwatch/storagemanagermodel.h>

#include <QDir>
#include <QFileSystemWatcher>
#include <QMap>
#include <QSocketNotifier>
#include <QStorageInfo>

#include <mntent.h>

namespace velmo {
namespace {

constexpr char mediaFolder[] = "/media/";
constexpr char mountTable[] = "/proc/self/mounts";

QMap<QString, Partition> mountsBelowMedia()
{
    QMap<QString, Partition> partitions;
    // The "e" closes the table in programs that this process starts.
    FILE *table = setmntent(mountTable, "re");
    if (!table)
        return partitions;
    char buffer[8192];
    for (mntent mount; getmntent_r(table, &mount, buffer, sizeof buffer);) {
        const QString path = QFile::decodeName(mount.mnt_dir);
        // A later mount at the same path covers the earlier one, and here it replaces its entry.
        // The closing slash of the prefix leaves out /media itself.
        if (path.startsWith(mediaFolder))
            partitions[path] = {mount.mnt_fsname, mount.mnt_type, path, QStorageInfo(path).name()};
    }
    endmntent(table);
    return partitions;
}

QList<Partition> findPartitions()
{
    QMap<QString, Partition> partitions = mountsBelowMedia();
    const QStringList mountPaths = partitions.keys();
    for (const QString &name : QDir(mediaFolder).entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        const QString path = mediaFolder + name;
        const auto isInside = [&](const QString &mount) {
            // The added slashes make whole names compare: a mount at /media/usb2 doesn't hide the
            // folder /media/usb, but one at /media/usb or /media/usb/a does.
            return QString(mount + '/').startsWith(path + '/');
        };
        if (std::none_of(mountPaths.begin(), mountPaths.end(), isInside))
            partitions[path] = {{}, {}, path, {}};
    }
    return partitions.values();
}

} // namespace

StorageManagerModel::StorageManagerModel(QObject *parent) : QObject(parent), m_mountTable(mountTable)
{
    qRegisterMetaType<Partition>();
    // The kernel marks the open table as exceptional whenever something is mounted or unmounted.
    if (m_mountTable.open(QIODevice::ReadOnly)) {
        auto *mounts = new QSocketNotifier(m_mountTable.handle(), QSocketNotifier::Exception, this);
        connect(mounts, &QSocketNotifier::activated, this, &StorageManagerModel::update);
    }
    auto *folders = new QFileSystemWatcher({mediaFolder}, this);
    connect(folders, &QFileSystemWatcher::directoryChanged, this, &StorageManagerModel::update);
    // Read after the watches are set, so that a change in between still leads to an update. No
    // signals come for these first partitions.
    m_partitions = findPartitions();
}

void StorageManagerModel::update()
{
    const QList<Partition> now = findPartitions();
    const QList<Partition> before = std::exchange(m_partitions, now);
    // Departures go first: when another device takes over a mount path, listeners see the old one
    // leave before the new one arrives. Partitions are compared by path and device, so a changed
    // label alone gives no signal.
    for (const Partition &partition : before) {
        if (!now.contains(partition))
            emit partitionUnmounted(partition);
    }
    for (const Partition &partition : now) {
        if (!before.contains(partition))
            emit partitionMounted(partition);
    }
}

} // namespace velmo

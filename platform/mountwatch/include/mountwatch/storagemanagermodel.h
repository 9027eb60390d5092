#pragma once

#include <QFile>
#include <QList>
#include <QObject>

namespace velmo {

struct Partition {
    QString device;
    QString fileSystem;
    QString mountPath;
    /// Empty when the volume has none.
    QString label;

    bool operator==(const Partition &other) const
    {
        return mountPath == other.mountPath && device == other.device;
    }
};

/// The partitions mounted below /media, as they come and go. Since a PC's sandbox can't mount, a plain
/// folder directly below /media counts as one too. Lives on the thread that made it.
class StorageManagerModel : public QObject {
    Q_OBJECT

public:
    explicit StorageManagerModel(QObject *parent = nullptr);

    /// By mount path. Already up to date when a signal comes.
    QList<Partition> mountedPartitions() const { return m_partitions; }

signals:
    void partitionMounted(const velmo::Partition &partition);
    void partitionUnmounted(const velmo::Partition &partition);

private:
    void update();

    QFile m_mountTable;
    QList<Partition> m_partitions;
};

} // namespace velmo

Q_DECLARE_METATYPE(velmo::Partition)

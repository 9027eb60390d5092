/*
 * Compares the model's list and its two signals with what appears and vanishes under /media. Two
 * mounts have to be there before the model is made, and they bring no events.
 */
#include <mountwatch/storagemanagermodel.h>

#include <support/testing.h>

#include <QDir>

namespace velmo::test {
namespace {

TEST(StorageManagerModel, ListsMountsAndReportsSticksAsTheyComeAndGo)
{
    StorageManagerModel model;
    const auto paths = [&] {
        QStringList list;
        for (const Partition &partition : model.mountedPartitions())
            list << partition.mountPath;
        return list.join(' ');
    };
    QStringList events;
    QObject::connect(&model, &StorageManagerModel::partitionMounted,
                     [&](const Partition &partition) { events << "+" + partition.mountPath; });
    QObject::connect(&model, &StorageManagerModel::partitionUnmounted,
                     [&](const Partition &partition) { events << "-" + partition.mountPath; });
    EXPECT_EQ(paths(), "/media/hub/usb2 /media/usb1");

    // A plain file is no mount. It is written before the folder, so an event for it would show up
    // in the joined events at the end.
    writeFile("/media/no stick", "");
    QDir().mkdir("/media/usb");
    ASSERT_TRUE(waitUntil([&] { return events.size() == 1; }));
    EXPECT_EQ(paths(), "/media/hub/usb2 /media/usb /media/usb1");

    QDir().rename("/media/usb", "/tmp/pulled");
    ASSERT_TRUE(waitUntil([&] { return events.size() == 2; }));
    EXPECT_EQ(events.join(' '), "+/media/usb -/media/usb");
}

} // namespace
} // namespace velmo::test

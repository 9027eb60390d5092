/*
 * Tests archives, file names and file operations on real directories, with /small as a disk of
 * 65536 bytes. zipOf() builds archives byte by byte, so that entries can have names that lead out
 * of the target folder. The failure cases check what is left on disk as well as the returned
 * value.
 */
#include <basekit/filenamecodec.h>
#include <basekit/fileutils.h>
#include <basekit/ziputils.h>

#include <support/logcapture.h>
#include <support/testing.h>

#include <QDataStream>
#include <QDir>
#include <QUrl>

#include <zlib.h>

namespace velmo::test {
namespace {

/// An archive of stored entries, with names that no zip tool would write.
QByteArray zipOf(const QVector<std::pair<QByteArray, QByteArray>> &entries)
{
    // The type of each argument sets the width of its field, hence the casts; a zero of quint64
    // fills several small fields at once.
    const auto pack = [](auto... fields) {
        QByteArray bytes;
        QDataStream stream(&bytes, QIODevice::WriteOnly);
        stream.setByteOrder(QDataStream::LittleEndian);
        (stream << ... << fields);
        return bytes;
    };
    QByteArray files;
    QByteArray directory;
    for (const auto &[name, content] : entries) {
        const quint32 sum = crc32(0, reinterpret_cast<const Bytef *>(content.data()), content.size());
        const QByteArray header =
            pack(quint16(10), quint64(0), sum, content.size(), content.size(), name.size());
        // files.size() is the offset of this entry's local header, so the directory has to be
        // extended before files is. After a first entry "a/" without content it is 30 + 2 = 32.
        directory +=
            "PK\1\2" + pack(quint16(10)) + header + pack(quint16(0), quint64(0), files.size()) + name;
        files += "PK\3\4" + header + name + content;
    }
    const quint16 count = entries.size();
    return files + directory + "PK\5\6" + pack(0, count, count, directory.size(), files.size(), quint16(0));
}

TEST(ZipUtils, UnpacksFoldersAndFiles)
{
    writeFile("/tmp/app.zip",
              zipOf({{"a/", ""}, {"a/b.txt", "hello"}, {"deep/er/c", QByteArray(20000, 'c')}}));
    EXPECT_EQ(ZipUtils::uncompressedSize("/tmp/app.zip"), 20005);
    ASSERT_TRUE(ZipUtils::uncompress("/tmp/app.zip", "/tmp/x/"));
    EXPECT_EQ(readFile("/tmp/x/a/b.txt"), "hello");
    EXPECT_TRUE(QFileInfo("/tmp/x/a/b.txt").permission(QFile::ExeOther));
    EXPECT_EQ(FileUtils::dirSize("/tmp/x"), 20005);
}

TEST(ZipUtils, ABadArchiveGivesOneLineAndChangesNothing)
{
    // In the first case fine stands before ../evil and must not be left behind either. The 30
    // bytes cut off are the end record of 22 and the last 8 of the directory.
    const std::pair<const char *, QByteArray> cases[] = {
        {"parent", zipOf({{"fine", "1"}, {"../evil", "1"}})},
        {"parent further in", zipOf({{"a/../../evil", "1"}})},
        {"parent as a folder", zipOf({{"../evil/", ""}})},
        {"absolute", zipOf({{"/data/out/evil", "1"}})},
        {"cut off", zipOf({{"fine", "1"}}).chopped(30)},
        {"no archive", QByteArray(500, 'x')},
    };
    QDir().mkpath("/data/out");
    for (const auto &[name, archive] : cases) {
        SCOPED_TRACE(name);
        writeFile("/tmp/bad.zip", archive);
        const LogCapture log;
        EXPECT_FALSE(ZipUtils::uncompress("/tmp/bad.zip", "/data/out/app/"));
        EXPECT_EQ(log.lines().size(), 1);
        EXPECT_TRUE(QDir("/data/out").isEmpty());
    }
}

TEST(ZipUtils, AFlippedByteIsAFailureAndLeavesNoFile)
{
    // The checksum was taken from hello; the same length keeps the offsets right, so just the
    // checksum can tell.
    writeFile("/tmp/app.zip", zipOf({{"first", "fine"}, {"second", "hello"}}).replace("hello", "jello"));
    EXPECT_FALSE(ZipUtils::uncompress("/tmp/app.zip", "/tmp/x/"));
    EXPECT_FALSE(QFile::exists("/tmp/x/second"));
}

TEST(FileNameCodec, EveryNameComesBackAsItsBytes)
{
    FileNameCodec::install();
    // Valid UTF-8 shows as it is, other bytes as Latin-1. The fourth name is valid, but its
    // character stands for the stray byte e9, so its bytes are taken one by one, or it would come
    // back as a single byte.
    const std::pair<QByteArray, QString> cases[] = {
        {"caf\xc3\xa9 \xf0\x9f\x8e\xac", "café 🎬"},
        {"latin\xe9.mp4", "latiné.mp4"},
        {"\xc3\xa9t\xe9", "été"},
        {"\xee\xbf\xa9", "î¿©"}, // What a stray byte is mapped to.
        {"\xed\xa0\xa1\xc0\xaf", "í\u00a0¡À¯"},
    };
    for (const auto &[bytes, shown] : cases) {
        const QString name = QFile::decodeName(bytes);
        // The name also has to survive a file URL, where it is percent-encoded.
        EXPECT_EQ(QFile::encodeName(QUrl(QUrl::fromLocalFile(name).toEncoded()).toLocalFile()), bytes);
        EXPECT_EQ(FileNameCodec::readable(name), shown);
    }
}

TEST(FileUtils, AWipeRemovesAllThatItCanAndNamesTheRest)
{
    for (const char *name : {"a/locked/file", "b/login", "c"})
        writeFile(QString("/tmp/tree/") + name, "x");
    ASSERT_EQ(rename("/tmp/tree/b", "/tmp/tree/latin\xe9"), 0);
    // Without write permission on the folder its file can't be removed, unless the test runs as
    // root. The other files go, and 1 byte is left.
    QFile::setPermissions("/tmp/tree/a/locked", QFile::ReadOwner | QFile::ExeOwner);

    const LogCapture log;
    EXPECT_FALSE(FileUtils::deleteDir("/tmp/tree"));
    EXPECT_EQ(FileUtils::dirSize("/tmp/tree"), 1);
    EXPECT_TRUE(log.contains("/tmp/tree/a/locked/file"));
}

TEST(FileUtils, AFullDiskIsAFailureAndLosesNothing)
{
    const QByteArray tooLarge(100000, 'x');
    ASSERT_TRUE(FileUtils::writeAtomically("/small/file", "old"));
    EXPECT_FALSE(FileUtils::writeAtomically("/small/file", tooLarge));
    EXPECT_EQ(readFile("/small/file"), "old");
    EXPECT_FALSE(QFileInfo("/small/file").permission(QFile::ReadOther));

    writeFile("/tmp/app.zip", zipOf({{"large", tooLarge}}));
    EXPECT_FALSE(ZipUtils::uncompress("/tmp/app.zip", "/small/"));

    qint64 free = 0, total = 0;
    ASSERT_TRUE(FileUtils::freeTotalSpace("/small", free, total));
    EXPECT_EQ(total, 65536);
    // The one page is that of the small old file, so neither failed attempt has left anything.
    EXPECT_EQ(free, total - getpagesize());
    EXPECT_FALSE(FileUtils::freeTotalSpace("/absent", free, total));
}

TEST(FileUtils, LinksInATreeAreNeverFollowed)
{
    writeFile("/data/outside/kept", "1234");
    writeFile("/tmp/tree/.hidden/file", "12");
    QFile::link("/data/outside", "/tmp/tree/link");
    QFile::link("/tmp/tree", "/tmp/tree/cycle");
    QFile::link("/absent", "/tmp/tree/dangling");
    QFile::link("/data/outside", "/tmp/top");

    // Just the 2 bytes of the hidden file count; the 4 behind the link don't, and the cycle isn't
    // entered.
    EXPECT_EQ(FileUtils::dirSize("/tmp/tree"), 2);
    EXPECT_TRUE(FileUtils::deleteDir("/tmp/tree"));
    // With the slash at the end, the path would lead through the link to its target.
    EXPECT_TRUE(FileUtils::deleteDir("/tmp/top/"));
    EXPECT_EQ(FileUtils::dirSize("/tmp/tree"), -1);
    EXPECT_EQ(readFile("/data/outside/kept"), "1234");
}

TEST(FileUtils, PuttingAsideKeepsEveryDamagedFile)
{
    // The second file gets the name .bad1, as .bad is taken.
    for (const char *content : {"first", "second"}) {
        writeFile("/tmp/settings", content);
        EXPECT_TRUE(FileUtils::putAside("/tmp/settings"));
    }
    EXPECT_EQ(readFile("/tmp/settings.bad") + readFile("/tmp/settings.bad1"), "firstsecond");
}

} // namespace
} // namespace velmo::test

/*
 * Drives the media browser over real folders and watches it through the signals for new files and
 * for errors. Folders are read in the background: a test changes the directory, waits for one of
 * the signals and then looks at the entries. SlowDisk holds the reading back where a test needs to
 * act in between. Further tests cover which entries stay alive, sticks that are pulled out,
 * shortcuts, and the virtual URLs by which files are found again.
 */
#include "browser.h"
#include "local/localshortcut.h"
#include "settings/localsettings.h"
#include "video/playlist.h"

#include <support/logcapture.h>

#include <QPointer>

#include <thread>

using namespace velmo;
using namespace velmo::test;

TEST_F(Browser, ListsFoldersAndPlayableFilesByName)
{
    EXPECT_EQ(names(), "usb1 usb10");
    enter("usb1");
    // Folders stand among the files, and the order ignores case. The hidden file and the system
    // folder are neither listed nor counted as unplayable.
    EXPECT_EQ(names(), "alpha.mkv Beta.jpg films.txt Gamma.MP3 omega.flac");
    EXPECT_EQ(media.unplayableFiles(), 2) << "notes.txt and mp3";
    EXPECT_EQ(entry("alpha.mkv")->mediaType, LocalSource::MediaTypeVideo);
    EXPECT_EQ(entry("Beta.jpg")->mediaType, LocalSource::MediaTypePicture);
    EXPECT_EQ(entry("Gamma.MP3")->mediaType, LocalSource::MediaTypeAudio);
    EXPECT_EQ(media.getFileIndexByName("beta.jpg"), -1);

    media.sort(LocalMedia::SortTypeReversed);
    EXPECT_EQ(names(), "omega.flac Gamma.MP3 films.txt Beta.jpg alpha.mkv");
    // Two patterns that ignore case and belong to the folder in which they are set. In films.txt
    // everything is listed, and back in usb1 they apply again, to folders too. The reversed order,
    // in contrast, holds everywhere.
    media.setNameFilters("*.mp3  F*");
    enter("films.txt");
    EXPECT_EQ(names(), "b.ts a.avi");
    EXPECT_EQ(entry("b.ts")->pathLabel, "usb1/films.txt/b.ts");
    EXPECT_EQ(entry("b.ts")->mountPoint, "/media/usb1");

    media.chdirParent();
    ASSERT_TRUE(listed.wait(patience.count()));
    EXPECT_EQ(media.nameFilters(), "*.mp3  F*");
    EXPECT_EQ(names(), "Gamma.MP3 films.txt");
    media.chdirParent();
    EXPECT_EQ(names(), "usb10 usb1");
    EXPECT_EQ(failed.size(), 0);
}

TEST_F(Browser, RefusesWhatIsNoFolder)
{
    const auto expectRefusal = [&](const QString &stillAt) {
        // Empties the spy as well, so each refusal is counted by itself.
        EXPECT_EQ(std::exchange<QList<QVariantList>>(failed, {}).size(), 1);
        EXPECT_EQ(media.property("error").toInt(), LocalMedia::LocalMediaErrorInvalidDirectory);
        // Reading the error clears it, so the second reading finds none.
        EXPECT_EQ(media.property("error").toInt(), LocalMedia::LocalMediaErrorNoError);
        EXPECT_EQ(path(), stillAt);
    };
    media.chdirParent();
    expectRefusal("/");
    media.chdir(&media);
    expectRefusal("/");
    media.gotoShortcut("/", "", "Sources");
    expectRefusal("/");
    enter("usb1");
    media.chdir(entry("alpha.mkv"));
    expectRefusal("/media/usb1");

    // The entry is still listed when its folder disappears. Unlike a refusal, this moves the path
    // to the missing folder.
    QDir("/media/usb1/films.txt").removeRecursively();
    media.chdir(entry("films.txt"));
    EXPECT_EQ(media.takeError(), LocalMedia::LocalMediaErrorDirectoryNotExist);
    EXPECT_EQ(path(), "/media/usb1/films.txt");
}

TEST_F(Browser, OddNamesReachThePlayerUnchanged)
{
    // These names hold characters with a meaning in URLs. Decoded once too often, "%41%2F.mp3"
    // would turn into "A/.mp3".
    const QStringList odd{"a#b.mp3", "50%.mp3", "%41%2F.mp3", "what?.mp3", "Zoë: 日本 [1].mp3"};
    for (const QString &name : odd)
        writeFile("/media/usb1/#?%25/" + name, "sound");
    enter("usb1");
    enter("#?%25");
    Playlist playlist;
    media.fillPlaylistSources(LocalSource::MediaTypeAudio, &playlist);

    for (const QString &name : odd) {
        SCOPED_TRACE(qPrintable(name));
        ASSERT_TRUE(entry(name));
        MediaItem item;
        media.fillFileInfo(entry(name), &item);
        // Reading the file through the URL proves that it leads to this very name.
        EXPECT_EQ(readFile(decodedText(item.url())), "sound");
        EXPECT_EQ(item.title(), name);
        EXPECT_EQ(item.sourceType(), LocalSource::SOURCE_TYPE_USB);

        // The virtual URL carries the path as it is, without any escapes.
        const QString virtualUrl = "USB:///media/usb1/#?%25/" + name;
        EXPECT_EQ(entry(name)->virtualUrl, virtualUrl);
        playlist.setCurrentIndexByVirtualUrl(virtualUrl);
        EXPECT_EQ(playlist.at(playlist.currentIndex()), entry(name));
        LocalSource resolved;
        EXPECT_TRUE(LocalMedia::resolveUrl(virtualUrl, &resolved));
        EXPECT_EQ(resolved.url, item.url());
    }
}

TEST_F(Browser, APlaylistKeepsItsEntriesAndNothingElseIsKept)
{
    enter("usb1");
    const QPointer<LocalSource> song = entry("Gamma.MP3"), film = entry("alpha.mkv");
    Playlist playlist;
    media.fillPlaylistSources(LocalSource::MediaTypeAudio, &playlist);
    media.chdirRoot();
    // Released entries are deleted through the event loop, so QPointer shows them as gone only
    // after this.
    collectGarbage();
    EXPECT_FALSE(film);
    // Gamma.MP3 and omega.flac; the playlist alone keeps them alive now.
    ASSERT_EQ(playlist.count(), 2);
    ASSERT_TRUE(song);
    EXPECT_EQ(playlist.at(0), song);

    playlist.clear();
    collectGarbage();
    EXPECT_FALSE(song);
}

TEST_F(Browser, HearsOnlyCancelAndRootWhileItReads)
{
    LocalSource *first = entry("usb1"), *second = entry("usb10");
    {
        const SlowDisk slow;
        media.chdir(first);
        // While the first folder is being read, neither this nor the step to the parent has any
        // effect, so the path stays at usb1.
        media.chdir(second);
        media.chdirParent();
        EXPECT_EQ(path(), "/media/usb1");

        media.chdirRoot();
        EXPECT_EQ(names(), "usb1 usb10");
        // The entries of the root have to outlive the visit, since the pointer taken at the
        // beginning is used again here.
        media.chdir(second);
    }
    ASSERT_TRUE(listed.wait(patience.count()));
    EXPECT_EQ(names(), "films.txt");
    // One signal for the return to the root and one for usb10; the abandoned reading of usb1 must
    // not send any.
    EXPECT_EQ(listed.size(), 2);

    media.chdir(entry("films.txt"));
    media.chdirCancel();
    EXPECT_FALSE(listed.wait(200));
    EXPECT_EQ(failed.size(), 0);
}

TEST_F(Browser, OnlyItsOwnStickEndsTheVisit)
{
    LogCapture log;
    enter("usb10");
    // The path of usb1 is also the beginning of that of usb10, so a plain comparison of beginnings
    // would end the visit to the wrong stick.
    QDir("/media/usb1").removeRecursively();
    ASSERT_TRUE(waitUntil([&] { return log.contains("partition unmounted"); }));
    EXPECT_EQ(failed.size(), 0);

    QDir("/media/usb10").removeRecursively();
    ASSERT_TRUE(failed.wait(patience.count()));
    EXPECT_EQ(media.takeError(), LocalMedia::LocalMediaErrorDirectoryNoLongerAvailable);
    // The last list stays on view after the stick has gone, until the user leaves it.
    EXPECT_EQ(names(), "films.txt");

    media.chdirRoot();
    EXPECT_EQ(names(), "");
    QDir().mkdir("/media/new");
    EXPECT_TRUE(waitUntil([&] { return names() == "new"; }));
}

TEST_F(Browser, AStickPulledBeforeItIsReadLeavesTheRoot)
{
    {
        const SlowDisk slow;
        media.chdir(entry("usb1"));
        // Pulls the stick while the reading is still held back, so the error has to come from the
        // unmounting and not from a failed read.
        QDir("/media/usb1").removeRecursively();
        ASSERT_TRUE(failed.wait(patience.count()));
        EXPECT_EQ(media.takeError(), LocalMedia::LocalMediaErrorDirectoryNoLongerAvailable);
        media.chdirParent();
    }
    EXPECT_TRUE(waitUntil([&] { return names() == "usb10"; }));
    // The reading that starts late finds no folder, but must not report a second error.
    EXPECT_EQ(failed.size(), 1);
}

TEST_F(Browser, AStickPulledWhileItIsReadNeverShowsHalfAFolder)
{
    fill("/tmp/stick", 3000);
    for (int round = 0; round < 20; ++round) {
        ASSERT_TRUE(QDir().rename("/tmp/stick", "/media/stick"));
        ASSERT_TRUE(waitUntil([&] { return entry("stick"); }));
        media.chdir(entry("stick"));
        // Waits from 0 to 19 ms, so that the stick disappears at a different point of the reading
        // in each round.
        std::this_thread::sleep_for(1ms * round);
        ASSERT_TRUE(QDir().rename("/media/stick", "/tmp/stick"));

        ASSERT_TRUE(waitUntil(
            [&] { return media.takeError() == LocalMedia::LocalMediaErrorDirectoryNoLongerAvailable; }));
        // Either nothing was taken over or the complete folder, never a part of it.
        EXPECT_THAT(media.ls().size(), testing::AnyOf(0, 3000));
        media.chdirRoot();
        ASSERT_TRUE(waitUntil([&] { return names() == "usb1 usb10"; }));
    }
}

TEST_F(Browser, ShortcutsSurviveARestartEvenWithOneName)
{
    // The second visit to usb10 adds a shortcut that exists already. This succeeds but leaves one
    // entry, while the films.txt of usb1 is kept beside it because its URL differs.
    for (const char *stick : {"usb1", "usb10", "usb10"}) {
        enter(stick);
        EXPECT_TRUE(media.addShortcut(entry("films.txt")));
        media.chdirRoot();
    }
    EXPECT_TRUE(media.addShortcut(entry("usb1")));
    // The browser itself is no entry to link to, and names of shortcuts are compared with their
    // case.
    EXPECT_FALSE(media.addShortcut(&media) || media.removeShortcut("USB1"));
    EXPECT_TRUE(media.removeShortcut("usb1"));

    // The file must be written before it is read back. A second LocalSettings then takes the place
    // of the restarted program.
    client().localSettings()->waitForSave();
    client().localSettings()->setShortcuts(LocalSettings("/.velmo").getShortcuts());
    const LocalMedia restarted(false);
    QStringList shown;
    for (const QObject *object : restarted.shortcuts()) {
        const auto *shortcut = static_cast<const LocalShortcut *>(object);
        shown.append(
            QStringList{shortcut->type(), shortcut->name(), shortcut->url(), shortcut->path()}.join(' '));
    }
    EXPECT_THAT(shown, testing::ElementsAre(
                           "sources Sources / ",
                           "shortcut films.txt USB:///media/usb1/films.txt /media/usb1/films.txt",
                           "shortcut films.txt USB:///media/usb10/films.txt /media/usb10/films.txt"));

    media.gotoShortcut("USB:///media/usb10/films.txt", "/media/usb10/films.txt", "Films");
    ASSERT_TRUE(listed.wait(patience.count()));
    // The label begins with the name given to the shortcut, not with the folder's own, while the
    // virtual URL keeps the real path.
    EXPECT_EQ(entry("c.mp4")->pathLabel, "Films/c.mp4");
    EXPECT_EQ(entry("c.mp4")->virtualUrl, "USB:///media/usb10/films.txt/c.mp4");
}

TEST_F(Browser, AnUnknownServerIsAskedSixTimesAndDoesNotAffectUsbEntries)
{
    enter("usb1");
    // Shares ownership of the entry, which therefore stays valid after its folder has been left.
    const LocalSourcePtr song = entry("Gamma.MP3")->shared_from_this();
    LogCapture log;
    media.gotoShortcut("DLNA://uuid:AB-12/64$1", "NAS/Music", "Music");
    ASSERT_TRUE(failed.wait(patience.count()));
    EXPECT_EQ(media.takeError(), LocalMedia::LocalMediaErrorDirectoryNotExist);
    EXPECT_EQ(log.count("invalid uuid"), 6);

    MediaItem item;
    media.fillFileInfo(song.get(), &item);
    // The browser now stands on a server, but the entry must still be treated by its own type, as
    // a file on the stick.
    EXPECT_EQ(item.url().path(), "/media/usb1/Gamma.MP3");
}

TEST(VirtualUrl, CarriesServerAndObjectAsTheyAre)
{
    LocalSource source;
    // The type is written in capitals; in small letters it is unknown and the URL is refused.
    EXPECT_FALSE(LocalMedia::resolveUrl("usb:///media/a", &source));
    EXPECT_EQ(source.type, LocalSource::SOURCE_TYPE_UNKNOWN);

    const QString url = "DLNA://uuid:AB-12/0/file:///a#%41";
    EXPECT_TRUE(LocalMedia::resolveUrl(url, &source));
    EXPECT_EQ(source.mountPoint, "uuid:AB-12");
    // The server ends at the first slash. All that follows is the object, with its own slashes,
    // and neither # nor %41 is interpreted, so the URL can be built again exactly.
    EXPECT_EQ(source.objectId, "0/file:///a#%41");
    EXPECT_EQ(LocalMedia::buildVirtualUrl(&source), url);
}

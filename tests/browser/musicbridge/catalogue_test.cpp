// Accounts, the catalogue and its changes, from a page through the plug-in to the service's files.

#include "musicpage.h"

#include <QFileInfo>

using namespace velmo::test;
using testing::ElementsAre;

namespace {

using Account = MusicPage;

// Each test of this fixture starts as guest with an open session, while those on the bare Account
// fixture make their own session and login, as these are what they examine.
struct Catalogue : MusicPage {
    void SetUp() override
    {
        // The page comes first, because logIn uses the S and next that its script defines.
        reload();
        logIn();
    }
};

TEST_F(Account, ALoginIsCheckedAndRememberedAsAToken)
{
    // The cases run in order on one page and share its variables: the blob that the fifth catches
    // is what the last logs in with, in place of a password. The session exists from the first
    // case on, where relogin gives 23 because nobody is remembered yet. A wrong password, an empty
    // one and a made-up blob are told alike, as 6 in LoggedIn. After a logout, relogin works
    // without a password, as the fifth case asked to be remembered.
    expectAll({
        {"S.create(Spotify.SessionConfig), [S.rememberedUser() === null, S.relogin()]", "true,23"},
        {"S.login('guest', 'wrong', true, ''), await next(S, 'LoggedIn')", "6"},
        {"S.login('robin', '', true, ''), await next(S, 'LoggedIn')", "6"},
        {"S.login('guest', 'music', true, 'no token'), await next(S, 'LoggedIn')", "6"},
        {"S.login('guest', 'music', true, ''), [blob] = await next(S, 'CredentialsBlobUpdated'), "
         "S.connectionstate()",
         "1"},
        {"[S.rememberedUser(), S.user().displayName(), S.userCountry(), S.numFriends()]",
         "guest,Guest,21843,1"},
        {"[S.friend(0).fullName(), S.friend(0).relationType()]", "Robin Marsh,3"},
        {"S.logout(), await next(S, 'LoggedOut'), S.relogin(), await next(S, 'LoggedIn')", "0"},
        {"S.login('guest', '', false, blob), await next(S, 'LoggedIn')", "0"},
    });
    const QString folder = "/data/.persistent/apps/spotify";
    // In Qt's permission flags 0x70 is the group and 0x07 the others, so nobody but the owner may
    // read, write or enter the folder.
    EXPECT_EQ(QFileInfo(folder).permissions() & 0x77, 0);
    // The expression must match the whole file: the name, 64 hex digits and nothing more, so the
    // password does not stand in it.
    EXPECT_THAT(readFile(folder + "/login").toStdString(), testing::MatchesRegex("guest\n[0-9a-f]{64}\n"));
    // After forgetMe the answer is the 23 of the first case again, so the token no longer serves.
    EXPECT_EQ(host.evaluate("[S.forgetMe(), S.relogin()]"), "0,23");
}

TEST_F(Account, LicencesAreAcceptedBeforeTheFirstLogin)
{
    // Both changes are made before the session exists, so that the login already meets them.
    changePeople("users/guest/unacceptedLicenses", R"(["terms", "privacy"])");
    changePeople("users/guest/trialDays", "30");
    host.evaluate("S.create(Spotify.SessionConfig), record(S, 'LoggedIn', 'ShowSignupPage', "
                  "'ShowTrialWelcome', 'ConnectToFacebook')");
    host.evaluate("S.login('guest', 'music', false, ''), S.signupPerformAction(0, true, '', '')");
    EXPECT_THAT(heard(2),
                ElementsAre("ShowSignupPage 4 false 4 guest", "ConnectToFacebook [email,publish_actions]"));
    // The array is evaluated from left to right, and that order is the point: the same call gives
    // 13 before the licences have been asked for and 0 afterwards. The 2 between them counts the
    // two licences written above.
    EXPECT_EQ(host.evaluate("accept = () => S.signupPerformAction(8, true, '', ''), [accept(), "
                            "S.signupGetUnacceptedLicenses(), accept()]"),
              "13,2,0");
    // LoggedIn comes only now, after the acceptance; the wait above ended with two other lines. An
    // empty value still gets its space from join, which is why the first line ends in one.
    EXPECT_THAT(heard(3), ElementsAre("ShowSignupPage 6 false 0 ", "LoggedIn 0", "ShowTrialWelcome 30"));
}

TEST_F(Catalogue, ALogoutReleasesAllButContainersAndTheSessionsUsers)
{
    // The variables of the first case are used until the last. A release alone leaves the playlist
    // usable, as its name is still read. After the logout the methods of the track, the playlist
    // and its owner are gone, though an event property of the playlist still reads as null, and
    // passing such an object to another call throws as well. The session's own user and the
    // container still answer.
    expectAll({
        {"t = track('siesta'), p = playlist('late'), owner = p.owner(), me = S.user(), c = "
         "S.Playlistcontainer(), p.release(), p.name()",
         "Lights Out"},
        {"S.logout(), [typeof t.duration, typeof owner.fullName, p.onTracksAdded === null]",
         "undefined,undefined,true"},
        {"p.name()", "threw TypeError: The object has no such method"},
        {"S.playerLoad(t)", "threw Failed to retrieve object from Spotify"},
        {"c.addPlaylist(p)", "threw Failed to retrieve object from Spotify"},
        {"[me.canonicalName(), c.numPlaylists()]", "guest,3"},
    });
}

TEST_F(Catalogue, RequestsFindWhatTheFilesList)
{
    // Later cases use t, find and first from earlier ones. Find ends in 0 so that the script
    // answers with that and not with a function. A count of 2.9 is cut to 2, and starting at 1
    // skips the first of 8 hits. Case, accents and unfinished words do not matter: "SENAL hu"
    // finds "Señal de Humo". A search is handed out before it has loaded, with error 17, and its
    // callback later gets the same object. An image takes its 28 characters from a longer text and
    // ignores the rest.
    expectAll({
        {"t = track('market-day'), [t.name(), t.index(), t.disc(), t.duration(), t.getAvailability(), "
         "t.album().year()]",
         "Market Day,2,1,68000,1,2024"},
        {"find = (text, first = 0, count = 9) => ask('Search', text, first, count, 0, 9, 0, 9, 0, 9, 0), 0",
         "0"},
        {"s = await find('marina', 1, 2.9), [s.totalTracks(), s.numTracks(), s.track(0).name(), "
         "s.numAlbums(), s.artist(0).name()]",
         "8,2,Lemon Street,2,Marina Sol"},
        {"(await find('SENAL hu')).track(0).name()", "Señal de Humo"},
        {"s = await find('lemno street'), [s.numTracks(), s.didYouMean()]", "0,lemon street"},
        {"s = await find('slow m', -5, -5), [s.playlistName(0), s.playlistUri(0), s.playlist(0).numTracks()]",
         "Slow Morning,spotify:playlist:morning,6"},
        {"first = Spotify.Search.create('x', 0, 1, 0, 1, 0, 1, 0, 1, 0, s => second = s), [first.isLoaded(), "
         "first.error()]",
         "false,17"},
        {"await find(''), [first === second, first.isLoaded(), second.query()]", "false,true,x"},
        {"b = await ask('Albumbrowse', t.album()), [b.numTracks(), b.track(2).name(), b.copyright(0), "
         "b.artist().name()]",
         "4,Siesta,© 2024 Velmo,Marina Sol"},
        {"b = await ask('Artistbrowse', t.artist(0), 0), [b.numAlbums(), b.tophitTrack(0).name()]",
         "2,Salt on the Window"},
        {"(await ask('Artistbrowse', t.artist(0), 2)).numAlbums()", "0"},
        {"b = await ask('Toplistbrowse', 1, 0, ''), [b.numAlbums(), b.album(1).name(), b.numTracks()]",
         "6,Night Shift,0"},
        {"(await ask('Toplistbrowse', 2, 1, 'robin')).track(0).name()", "First Snow"},
        {"id = t.album().cover(0), [image] = await next(Spotify.SpImage.create(id + 'more'), 'ImageLoaded'), "
         "[id.length, image.id() === id, image.format()]",
         "28,true,0"},
        {"i = new Image(), i.src = 'data:image/jpeg;base64,' + image.data(), await i.decode(), i.width",
         "480"},
    });
}

TEST_F(Catalogue, ATopListEndsWithTheCatalogue)
{
    QStringList albums;
    // Every album has one song of its own, so a limit below 150 on the list would show in the
    // count.
    for (int i = 0; i < 150; ++i)
        albums << QString(R"({"id": "album-%1", "tracks": [{"id": "song-%1"}]})").arg(i);
    writeFile("/data/music/catalogue.json", R"({"albums": [)" + albums.join(',').toUtf8() + "]}");
    // The session was opened over the sample catalogue, so the question is repeated until the new
    // file is in use.
    EXPECT_TRUE(host.waitFor("(await ask('Toplistbrowse', 1, 0, '')).numAlbums() === 150"));
}

TEST_F(Catalogue, APlaylistTellsEveryChange)
{
    host.evaluate(
        R"(p = playlist('morning'), record(p, 'TracksAddedEvent', 'TracksRemoved', 'TracksMoved', 'PlaylistRenamed',
        'DescriptionChanged', 'ImageChanged', 'TrackCreatedChanged', 'TrackSeenChanged', 'TrackMessageChanged',
        'SubscribersChanged', 'PlaylistStateChanged'))");
    // Each row starts from what the row before has left. In the first, six tracks lose those at 0,
    // 2 and 5, which leaves market-day, trailhead, siesta; moving the one at 2 to 0 puts siesta in
    // front, and two tracks added at 1 make five. The second row lists the same tracks with
    // details for siesta, so nothing is added or removed. Values that are null or empty leave just
    // their space in a line.
    const struct {
        QString member;
        QByteArray json;
        QStringList events;
    } changes[] = {
        {"tracks",
         R"(["siesta", "lift-off", "campfire", "market-day", "trailhead"])",
         {"TracksRemoved [0,2,5]", "TracksMoved [2] 0", "TracksAddedEvent [Lift Off,Campfire] 1"}},
        {"tracks",
         R"([{"track": "siesta", "time": 7, "seen": true, "message": "Hi"}, "lift-off", "campfire", "market-day", "trailhead"])",
         {"TrackCreatedChanged  0 7", "TrackSeenChanged 0 true", "TrackMessageChanged 0 Hi"}},
        {"name", R"("Dawn")", {"PlaylistRenamed"}},
        {"description", "null", {"DescriptionChanged "}},
        {"image", "null", {"ImageChanged "}},
        {"subscribers", R"(["robin"])", {"SubscribersChanged"}},
        {"collaborative", "true", {"PlaylistStateChanged"}},
    };
    for (const auto &change : changes) {
        changePeople("playlists/morning/" + change.member, change.json);
        // The log is emptied each time, so a surplus event fails this row or the next.
        EXPECT_EQ(heard(change.events.size()), change.events);
    }
    EXPECT_EQ(host.evaluate("[p.name(), p.getImage(), p.getDescription(), p.placeholderUri(1)]"),
              "Dawn,,,spotify:track:lift-off");

    // With five tracks, 99 lies beyond the end and adds nothing, not even an event, while 5 is the
    // end itself and appends.
    host.evaluate("p.addTracks(track('siesta'), 99), p.addTracks(track('weightless'), 5)");
    EXPECT_THAT(heard(1), ElementsAre("TracksAddedEvent [Weightless] 5"));
    EXPECT_TRUE(readFile("/data/music/people.json").contains(R"("track" : "weightless")"));

    // A file that can't be parsed must not be taken for an empty one: the playlist keeps its 5 + 1
    // tracks, and the attempt to add one leaves the file as it is.
    writeFile("/data/music/people.json", "{ half a file");
    EXPECT_EQ(host.evaluate("p.addTracks(track('siesta'), 0), p.numTracks()"), "6");
    EXPECT_EQ(readFile("/data/music/people.json"), "{ half a file");
}

TEST_F(Catalogue, AContainerTellsEveryChange)
{
    host.evaluate("c = S.Playlistcontainer(), record(c, 'ContainerLoaded', 'PlaylistAdded', "
                  "'PlaylistRemoved', 'PlaylistMoved')");
    EXPECT_THAT(heard(1), ElementsAre("ContainerLoaded"));
    // A folder is a pair of entries, "[Mine" and "]Mine", and each has an index and an event of
    // its own. From morning, moving, late the removal at 1 leaves late at 1, which moves to 0;
    // then the folder's start goes to 1 and its end, behind morning, to 3.
    changePeople("users/guest/playlists", R"(["late", "[Mine", "morning", "]Mine"])");
    EXPECT_THAT(heard(4), ElementsAre("PlaylistRemoved On the Move 1", "PlaylistMoved Lights Out 1 0",
                                      "PlaylistAdded Mine 1", "PlaylistAdded Mine 3"));
    // The two ends of a folder share its id; a plain playlist has an empty folder name.
    EXPECT_EQ(host.evaluate("[c.playlistType(1), c.playlistFolderName(1), c.playlistFolderName(0), "
                            "c.playlistFolderId(1) === c.playlistFolderId(3)]"),
              "1,Mine,,true");
    // The container holds four entries by now, so the new one gets index 4.
    host.evaluate("c.addPlaylist(playlist('moving'))");
    EXPECT_THAT(heard(1), ElementsAre("PlaylistAdded On the Move 4"));
}

TEST_F(Catalogue, StarsGoToTheArgument)
{
    host.evaluate("record(S.starredCreate(), 'TracksAddedEvent', 'TracksRemoved'), a = track('siesta'), b = "
                  "track('campfire')");
    // The star goes to b, which is passed, and not to a, on which the method is called.
    EXPECT_EQ(host.evaluate("a.setStarred(b, true), [a.isStarred(), b.isStarred()]"), "false,true");
    host.evaluate("a.setStarred(b, false)");
    // Two songs were starred before, so the third appears at 2 and is taken from there again.
    EXPECT_THAT(heard(2), ElementsAre("TracksAddedEvent [Campfire] 2", "TracksRemoved [2]"));
}

} // namespace

// What a page sees of the plug-in, also one that does everything wrong.

#include "musicpage.h"

#include <musicservice/api.h>

#include <malloc.h>

using namespace velmo::test;
using testing::ElementsAre;

namespace {

// A value thrown in the page comes back as its text with threw in front.
const QString notInitialized = "threw Spotify is not initialized", missing = "threw Not enough arguments",
              nothing = "threw Failed to retrieve object from Spotify",
              otherClass = "threw Cannot dynamically cast to requested type";

using Binding = MusicPage;

TEST_F(Binding, OtherPagesDontSeeThePlugIn)
{
    host.show("<p>Hello");
    EXPECT_EQ(host.evaluate("typeof Spotify"), "undefined");
}

TEST_F(Binding, TheRootOffersConstantsAndSettings)
{
    // Numbers are cut, so 6.9 asks for error 6, and one too large for an integer gets the text for
    // unknown errors. The proxy password can be set but reads back empty. Nothing is converted: 1
    // is no boolean, and null is neither a string nor a listener.
    expectAll({
        {"[Spotify.SPOTIFY_API_VERSION, Spotify.SPOTIFY_JS_API_VERSION, Spotify.Session === S]",
         "12,12.4,true"},
        {"[Spotify.SP_ERROR.SP_ERROR_BAD_APPLICATION_KEY, Spotify.SP_IMAGE_FORMAT.SP_IMAGE_FORMAT_UNKNOWN]",
         "5,-1"},
        {"[Spotify.SP_SIGNUP_FEATURE.SP_SIGNUP_FEATURE_SHOW_LICENSES, Spotify.SP_SEARCH_TYPE === null]",
         "4,true"},
        {"Spotify.SpotifyPlugin.version().slice(0, 5)", "12.8/"},
        {"Spotify.errorMessage(6.9)", "Wrong name or password"},
        {"Spotify.errorMessage(1e20)", "Unknown error"},
        {"c = Spotify.SessionConfig, [c.userAgent, c.compressPlaylists, c.proxy]",
         "User-Agent string,false,"},
        {"c.proxyUsername = 'me', c.proxyPassword = 'secret', [c.proxyUsername, c.proxyPassword]", "me,"},
        {"c.compressPlaylists = 1", "threw Not a boolean"},
        {"c.userAgent = null", "threw Not a string"},
        {"S.onLoggedIn === null", "true"},
        {"S.onLoggedIn = next, S.onLoggedIn === next", "true"},
        {"S.onLoggedIn = null", "threw Not an object"},
    });
}

TEST_F(Binding, MistakesBeforeCreateHaveTheirTexts)
{
    // Called without arguments, these must complain of the missing session first.
    for (const QString method : {"login", "logout", "playerLoad", "user", "Playlistcontainer",
                                 "signupPerformAction", "signupGetUnacceptedLicenses"})
        EXPECT_EQ(host.evaluate("S." + method + "()"), notInitialized) << qPrintable(method);
    // The lines build on each other. Arguments are counted and their types checked before the
    // session is looked for: ten arguments for a search are too few, eleven get as far as the
    // session. The overlong user agent makes create fail, yet a second try succeeds. Once there is
    // a session, create() without arguments is accepted.
    expectAll({
        {"track('siesta')", notInitialized},
        {"playlist('morning')", notInitialized},
        {"Spotify.Track.create(1)", "threw Not a string"},
        {"Spotify.SpImage.create('A'.repeat(28))", notInitialized},
        {"Spotify.Search.create('a', 0, 1, 0, 1, 0, 1, 0, 1, 0)", missing},
        {"Spotify.Search.create('a', 0, 1, 0, 1, 0, 1, 0, 1, 0, next)", notInitialized},
        {"Spotify.Albumbrowse.create(Spotify.Album, next)", notInitialized},
        {"Spotify.Toplistbrowse.create('0', 0, '', next)", "threw Not a number"},
        {"S.create()", missing},
        {"S.create({})", "threw Not an interface"},
        {"S.create(S.login)", "threw Not a jspp interface"},
        {"S.create(Spotify.SpotifyPlugin)", otherClass},
        {"Spotify.SessionConfig.userAgent = 'x'.repeat(999), S.create(Spotify.SessionConfig)",
         "threw Failed to initialize libspotify"},
        {"Spotify.SessionConfig.userAgent = 'test', S.create(Spotify.SessionConfig) === S", "true"},
        {"S.create()", "undefined"},
        {"S.user()", nothing},
        {"S.Playlistcontainer()", "threw Invalid spotify object given when creating this object"},
    });
}

TEST_F(Binding, MistakesAfterCreateHaveTheirTexts)
{
    logIn();
    // The first line sets t for the others, and a is kept likewise. 27 characters are no whole
    // number of base64 groups and * is not in its alphabet, while 28 times A decodes but names no
    // image. The index ' 0x' is read as 0; 4294967296 is 2 to the power of 32 and must not wrap
    // round to 0. A method acts on the object it is called on, so the track's name() gives the
    // album's.
    expectAll({
        {"t = track('siesta'), t.artist(0.9).name()", "Marina Sol"},
        {"t.artist(-1)", nothing},
        {"t.artist('0')", "threw Not a number"},
        {"t.setStarred(t)", missing},
        {"t.setStarred(t.album(), true)", otherClass},
        {"S.playerLoad(Spotify.Track)", nothing},
        {"S.login('a', 'b', 1, '')", "threw Not a boolean"},
        {"S.signupPerformAction(4, true, '')", missing},
        {"S.signupPerformAction(9, true, '', '')", "13"},
        {"Spotify.Track.create('spotify:album:citrus')", nothing},
        {"Spotify.Playlist.create('morning')", nothing},
        {"Spotify.SpImage.create('A'.repeat(27))", "threw Failed to decode ID with base64"},
        {"Spotify.SpImage.create('*'.repeat(28))", "threw Failed to decode ID with base64"},
        {"Spotify.SpImage.create('A'.repeat(28))", nothing},
        {"Spotify.SpImage.create(t.album().cover(0)).data()", "threw Image size is zero"},
        {"Spotify.Artistbrowse.create(t.album(), 0, next)", otherClass},
        {"S.addEventListener('LoggedIn', S)", "threw Not an object"},
        {"a = playlist('late').subscribers(), [a.length, a.item(0.5), a[' 0x']]", "1,guest,guest"},
        {"a.item(-1)", "threw Invalid index"},
        {"a.foo", "threw bad_lexical_cast"},
        {"a[4294967296]", "threw bad_lexical_cast"},
        {"t.name.call(t.album())", "Citrus"},
    });
    // A method can be called on any value, so it must recognise a receiver that is no wrapper and
    // throw before using it.
    for (const QString foreign : {"{}", "S", "t.name", "Spotify.SP_ERROR", "null"})
        EXPECT_TRUE(host.evaluate("t.duration.call(" + foreign + ")").startsWith("threw TypeError"))
            << qPrintable(foreign);
}

// Each listed method that an object has is called with nine values, filling four arguments at a
// time. The last is the newest wrapper, which brings in objects of the wrong class. What remains
// after the known complaints are filtered out is returned, so an empty text is success, and a
// crash would end the test program itself.
TEST_F(Binding, EveryMethodSurvivesEveryArgument)
{
    // Answers the complaints that are not the plug-in's fixed texts.
    host.evaluate(R"(storm = object => {
        const names = `create relogin playerLoad friend numFriends userCountry playerUnload rememberedUser
            playerPrefetch playerSeek user inboxCreate setCacheSize publishedContainerForUserCreate login
            starredForUserCreate playerPlay signupPerformAction album artist track playlist cover portrait name
            setStarred data id trackCreator trackSeen trackMessage trackCreateTime trackSetSeen addTracks item
            placeholderUri playlistType playlistFolderName playlistFolderId addPlaylist playlistUri copyright
            tophitTrack relationType removeEventListener`.split(/\s+/);
        const texts = new Set();
        for (const name of names.filter(name => object[name])) {
            for (const value of [undefined, NaN, -1, 1e20, 0, '', true, {}, objects.at(-1)]) {
                try { object[name](value, value, value, value) } catch (error) { texts.add(error.name ?? error) }
            }
        }
        return [...texts].filter(text => !/^(Not |Cannot dyn|Failed to|Spotify is not|TypeError)/.test(text));
    }, objects = [Spotify.Search, Spotify.Albumbrowse, Spotify.Toplistbrowse, Spotify.SpImage, Spotify.Playlist, S], 0)");
    const auto stormAll = [this](int count) {
        // Had the script that fills the list failed, the storm would pass for want of objects, so
        // the count is checked first.
        ASSERT_EQ(host.evaluate("objects.length").toInt(), count);
        for (int i = 0; i < count; ++i)
            EXPECT_EQ(host.evaluate(QString("storm(objects[%1])").arg(i)), "") << i;
    };
    // Without a session there are just the objects that the root offers.
    stormAll(6);
    logIn();
    // Adds ten objects to the six, with results of finished searches and browses among them. The
    // track comes last, so it is now the wrapper passed as an argument.
    host.evaluate(R"(objects.push(S.user(), S.Playlistcontainer(), playlist('morning'), album('citrus'),
        artist('marina-sol'), await ask('Search', 'sol', 0, 9, 0, 9, 0, 9, 0, 9, 0),
        await ask('Albumbrowse', album('citrus')), await ask('Artistbrowse', artist('marina-sol'), 0),
        await ask('Toplistbrowse', 2, 0, ''), track('siesta')))");
    stormAll(16);
    host.evaluate("S.logout()");
    // The page still holds its wrappers after the logout, and their methods must withstand that.
    stormAll(16);
}

TEST_F(Binding, ListenersRunLaterInOrderAndOutlastACollection)
{
    // The same function may be added more than once. After the removal no a is left ahead of b,
    // while the two behind it still run, although b throws.
    logIn();
    host.evaluate(R"(a = () => log.push('a'), b = () => { log.push('b'); throw 1 }, S.onLoggedOut = a,
        [a, b, a, a].forEach(listener => S.addEventListener('LoggedOut', listener)), S.removeEventListener('LoggedOut', a),
        record(playlist('morning'), 'PlaylistRenamed'))");
    // Beyond two traces, with garbage enough for the page to drop its playlist.
    host.evaluate("(() => { for (let i = 0; i < 300; ++i) new Array(1e5).fill(i) })()");
    runFor(6500ms);
    // The page has no variable for this playlist. Its listener alone must have kept it alive
    // through the collection.
    changePeople("playlists/morning/name", R"("Dawn")");
    EXPECT_THAT(heard(1), ElementsAre("PlaylistRenamed"));
    // The log is still empty when logout() returns, so listeners do not run inside the call that
    // causes their event.
    EXPECT_EQ(host.evaluate("S.logout(), log.length"), "0");
    EXPECT_THAT(heard(3), ElementsAre("b", "a", "a"));
}

/// Pages make wrappers by the thousand.
TEST_F(Binding, AWrapperTakesLittleMemory)
{
    logIn();
    // Makes one wrapper before measuring, so that costs that arise only once are not spread over
    // the thousand.
    host.evaluate("playlist('morning').name()");
    const size_t before = mallinfo2().uordblks;
    // The variable keeps all the wrappers alive, so a collection in between cannot lower the
    // figure. The figure counts the bytes that malloc has handed out.
    ASSERT_EQ(host.evaluate("all = Array.from({ length: 1000 }, () => playlist('morning')), all.length"),
              "1000");
    EXPECT_LT((mallinfo2().uordblks - before) / 1000, 2000u);
}

TEST_F(Binding, PagesThatAreLeftLeaveNothingBehind)
{
    // MUSIC_PAGES allows a longer run, in which slow growth of the heap shows more clearly.
    const int pages =
        qEnvironmentVariableIsSet("MUSIC_PAGES") ? qEnvironmentVariableIntValue("MUSIC_PAGES") : 20;
    logIn();
    size_t early = 0;
    for (int page = 1; page <= pages; ++page) {
        // Each page is left with listeners on four objects, an image and a search perhaps still
        // under way, and wrappers that it never let go.
        ASSERT_EQ(
            host.evaluate(
                R"(record(playlist('morning'), 'TracksMoved'), record(S.Playlistcontainer(), 'PlaylistAdded'),
            record(S, 'LoggedOut'), record(Spotify.SpImage.create(album('citrus').cover(0)), 'ImageLoaded'), S.onLoggedIn = next,
            ask('Search', 'sol', 0, 9, 0, 9, 0, 9, 0, 9, 0), S.starredCreate().track(0).artist(0).name())"),
            "Marina Sol");
        // Shows that the page did hold references, without which the zero at the end would prove
        // nothing.
        EXPECT_GT(sp_references_held(), 0);
        reload();
        // The host's own record of events would otherwise grow with the pages and blur the heap
        // figures.
        host.events.clear();
        // By a quarter of the run, page 5 of 20, what is allocated once should be there. The two
        // figures are printed for comparison and not checked.
        if (page == pages / 4)
            early = mallinfo2().uordblks;
    }
    // The session belongs to no single page: it is still logged in after the last reload.
    EXPECT_EQ(host.evaluate("S.connectionstate()"), "1");
    // References may be given back some time after the page has gone, so the zero is awaited.
    EXPECT_TRUE(waitUntil([] { return sp_references_held() == 0; })) << sp_references_held();
    printf("Heap after %d pages: %zu, after %d: %zu\n", pages / 4, early, pages, mallinfo2().uordblks);
}

} // namespace

/*
 * Starts searches and browse requests and delivers their results to a function of the page. Each
 * create function reads its arguments and passes them to start, which puts the page's function on
 * the heap, gives it to the library as user data and returns a wrapper for the pending request.
 * When the library is done, complete takes that function back, calls it with a new wrapper and
 * frees it. Both wrappers stand for the same request, each with its own reference. What was found
 * is then read through the method tables.
 */
#include "requests.h"

#include "items.h"
#include "methods.h"

namespace {

/// The user data is the page's function, on the heap. The page may be gone by now.
template <class Request>
void complete(Request *request, void *userdata)
{
    // Takes ownership before anything can throw, so the function is freed on every path. For the
    // same reason this may run only once per request.
    const std::unique_ptr<jspp::object> function(static_cast<jspp::object *>(userdata));
    try {
        function->call_delayed(jspp::call_parameters::of(wrap(request)));
    } catch (const std::exception &error) {
        // The caller is the library, so an exception must end here.
        trace("complete", error.what());
    }
}

/// The arguments are those between the session and the callback.
template <auto create, class Request, class... Arguments>
void start(jspp::function_context &call, void (*release)(Request *), const jspp::object &function,
           Arguments... arguments)
{
    sp_session *const session = Factory::getInstance()->getSession();
    auto holder = std::make_unique<jspp::object>(function);
    // The holder still owns the function at this point: if the library gives no request, required
    // throws and the function is freed. Releasing it before this check would leak it.
    Request *const request = required(create(session, arguments..., complete<Request>, holder.get()));
    std::ignore = holder.release(); // its callback owns it now
    // The library's create call hands out a reference, so the request is adopted and not merely
    // wrapped.
    call.return_interface(adopt(request, release));
}

/// A page that has no session yet hears of that first.
template <class T>
auto *handleOf(const T &wrapper)
{
    Factory::getInstance()->getSession();
    // Null when the page passes a class object, for example Album itself, in place of an album.
    return required(wrapper->handle());
}

void createSearch(jspp::function_context &call)
{
    const std::string query = call.string(0);
    int ranges[8];
    // Four pairs of offset and count, for tracks, albums, artists and playlists in that order.
    // With i = 0 this reads argument 1, the first track's offset; with i = 7 it reads argument 8,
    // the number of playlists.
    for (int i = 0; i < 8; ++i)
        ranges[i] = call.integer(1 + i);
    const auto type = truncated<unsigned>(call.number(9));
    // The query has to be a local variable, because only its character pointer is passed on.
    start<sp_search_create>(call, sp_search_release, call.object(10), query.c_str(), ranges[0], ranges[1],
                            ranges[2], ranges[3], ranges[4], ranges[5], ranges[6], ranges[7], type);
}

// The search it is called on stays as it is; the page gets a new one, from the same arguments as
// the class object's "create" takes.
void searchAgain(Search &, jspp::function_context &call)
{
    createSearch(call);
}

void createAlbumbrowse(jspp::function_context &call)
{
    const auto album = call.interface<Album>(0);
    // Read before start is called, so a page that passes something wrong hears of it before it
    // hears of a missing session.
    const jspp::object function = call.object(1);
    start<sp_albumbrowse_create>(call, sp_albumbrowse_release, function, handleOf(album));
}

void createArtistbrowse(jspp::function_context &call)
{
    // The local keeps the artist's wrapper, and so its handle, until the request has been created.
    const auto artist = call.interface<Artist>(0);
    const auto type = sp_artistbrowse_type(call.integer(1));
    const jspp::object function = call.object(2);
    start<sp_artistbrowse_create>(call, sp_artistbrowse_release, function, handleOf(artist), type);
}

void createToplistbrowse(jspp::function_context &call)
{
    const auto type = sp_toplisttype(call.integer(0));
    const auto region = sp_toplistregion(call.integer(1));
    const std::string user = call.string(2);
    // The user's name is passed on whatever the region is, and as empty text rather than null when
    // the page gives none.
    start<sp_toplistbrowse_create>(call, sp_toplistbrowse_release, call.object(3), type, region,
                                   user.c_str());
}

// Rows made with answers take an index from the page's first argument where the library function
// has one: artist(3) runs sp_search_artist with this search's handle and 3, and the result comes
// back as an Artist wrapper.
const Method<Search> searchMembers[] = {
    {"create", "snnnnnnnn-", searchAgain},
    {"album", "n", answers<sp_search_album>},
    {"totalAlbums", "", answers<sp_search_total_albums>},
    {"numAlbums", "", answers<sp_search_num_albums>},
    {"artist", "n", answers<sp_search_artist>},
    {"track", "n", answers<sp_search_track>},
    {"numArtists", "", answers<sp_search_num_artists>},
    {"numTracks", "", answers<sp_search_num_tracks>},
    {"isLoaded", "", answers<sp_search_is_loaded>},
    {"didYouMean", "", answers<sp_search_did_you_mean>},
    {"totalArtists", "", answers<sp_search_total_artists>},
    {"totalTracks", "", answers<sp_search_total_tracks>},
    {"totalPlaylists", "", answers<sp_search_total_playlists>},
    {"error", "", answers<sp_search_error>},
    {"query", "", answers<sp_search_query>},
    {"numPlaylists", "", answers<sp_search_num_playlists>},
    {"playlistName", "n", answers<sp_search_playlist_name>},
    {"playlistUri", "n", answers<sp_search_playlist_uri>},
    {"playlistImageUri", "n", answers<sp_search_playlist_image_uri>},
    {"playlist", "", answers<sp_search_playlist>},
    {"release", "", releaseDummy},
};

const Method<Albumbrowse> albumbrowseMembers[] = {
    {"album", "", answers<sp_albumbrowse_album>},
    {"numCopyrights", "", answers<sp_albumbrowse_num_copyrights>},
    {"copyright", "n", answers<sp_albumbrowse_copyright>},
    {"artist", "", answers<sp_albumbrowse_artist>},
    {"track", "n", answers<sp_albumbrowse_track>},
    {"numTracks", "", answers<sp_albumbrowse_num_tracks>},
    {"isLoaded", "", answers<sp_albumbrowse_is_loaded>},
    {"error", "", answers<sp_albumbrowse_error>},
    {"release", "", releaseDummy},
};

const Method<Artistbrowse> artistbrowseMembers[] = {
    {"album", "n", answers<sp_artistbrowse_album>},
    {"numAlbums", "", answers<sp_artistbrowse_num_albums>},
    {"artist", "", answers<sp_artistbrowse_artist>},
    {"isLoaded", "", answers<sp_artistbrowse_is_loaded>},
    {"error", "", answers<sp_artistbrowse_error>},
    {"numTophitTracks", "", answers<sp_artistbrowse_num_tophit_tracks>},
    {"tophitTrack", "n", answers<sp_artistbrowse_tophit_track>},
    {"release", "", releaseDummy},
};

// The counts bound the indexes: with numTracks at 3, tracks 0 to 2 exist.
const Method<Toplistbrowse> toplistbrowseMembers[] = {
    {"isLoaded", "", answers<sp_toplistbrowse_is_loaded>},
    {"error", "", answers<sp_toplistbrowse_error>},
    {"numArtists", "", answers<sp_toplistbrowse_num_artists>},
    {"artist", "", answers<sp_toplistbrowse_artist>},
    {"numAlbums", "", answers<sp_toplistbrowse_num_albums>},
    {"album", "", answers<sp_toplistbrowse_album>},
    {"numTracks", "", answers<sp_toplistbrowse_num_tracks>},
    {"track", "", answers<sp_toplistbrowse_track>},
    {"release", "", releaseDummy},
};

} // namespace

Search::Search() : Wrapper(createSearch, "snnnnnn-") {}

// The table's element type tells Wrapper which class to cast itself to before it runs a row, so a
// table of a class with another kind of handle does not compile. No callbacks are registered here,
// because completion arrives through the function given to start.
Search::Search(sp_search *handle, opera::shared_ptr<LibWrapper> library)
    : Wrapper(handle, std::move(library), searchMembers)
{
}

Albumbrowse::Albumbrowse() : Wrapper(createAlbumbrowse) {}

Albumbrowse::Albumbrowse(sp_albumbrowse *handle, opera::shared_ptr<LibWrapper> library)
    : Wrapper(handle, std::move(library), albumbrowseMembers)
{
}

Artistbrowse::Artistbrowse() : Wrapper(createArtistbrowse) {}

Artistbrowse::Artistbrowse(sp_artistbrowse *handle, opera::shared_ptr<LibWrapper> library)
    : Wrapper(handle, std::move(library), artistbrowseMembers)
{
}

Toplistbrowse::Toplistbrowse() : Wrapper(createToplistbrowse) {}

Toplistbrowse::Toplistbrowse(sp_toplistbrowse *handle, opera::shared_ptr<LibWrapper> library)
    : Wrapper(handle, std::move(library), toplistbrowseMembers)
{
}

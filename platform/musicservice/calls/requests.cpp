// Searches, the details of albums and artists, and top lists.

#include "session.h"
#include "words.h"

#include <set>

using namespace velmo::music;

namespace {

constexpr int topHits = 10;

struct Range {
    int offset, count;
};

/// `fill` finds the answer when the events are next processed.
template <class T, class Fill>
T *start(sp_session *session, void (*completed)(T *, void *), void *userdata, Fill fill)
{
    if (!session->user)
        return nullptr;
    const auto request = std::make_shared<T>();
    session->post([=] {
        request->error = session->user ? fill(*request, session->catalogue) : SP_ERROR_PERMISSION_DENIED;
        if (completed)
            completed(request.get(), userdata);
    });
    return handOut(request.get());
}

template <class T, class Test>
std::vector<T *> filtered(const std::vector<T *> &items, Test test)
{
    std::vector<T *> found;
    std::copy_if(items.begin(), items.end(), std::back_inserter(found), test);
    return found;
}

template <class T>
std::vector<T> slice(const std::vector<T> &items, Range range)
{
    const int first = std::clamp(range.offset, 0, int(items.size()));
    return {items.begin() + first,
            items.begin() + first + std::clamp(range.count, 0, int(items.size()) - first)};
}

std::vector<sp_track *> byPopularity(std::vector<sp_track *> tracks)
{
    std::stable_sort(tracks.begin(), tracks.end(),
                     [](auto *a, auto *b) { return a->popularity > b->popularity; });
    return tracks;
}

std::string searchText(const Item *item)
{
    return item->name;
}

std::string searchText(const sp_album *album)
{
    return album->name + " " + album->artist->name;
}

std::string searchText(const sp_track *track)
{
    std::string text = track->name + " " + track->album->name;
    for (const sp_artist *artist : track->artists)
        text += " " + artist->name;
    return text;
}

template <class T>
std::vector<T *> search(const std::vector<T *> &items, const Words &query, Range range, int &total)
{
    const auto found =
        filtered(items, [&](const T *item) { return matches(query, wordsOf(searchText(item))); });
    total = int(found.size());
    return slice(found, range);
}

std::string suggestionFor(const Words &query, const Catalogue &catalogue)
{
    std::string everything;
    for (const sp_track *track : catalogue.tracks.listed())
        everything += searchText(track) + " ";
    return corrected(query, wordsOf(everything));
}

/// A user's top list is made of what they have starred or keep in playlists.
std::vector<sp_track *> favouritesOf(const sp_user &user, Catalogue &catalogue)
{
    std::vector<sp_playlist *> playlists = user.container->playlists;
    playlists.push_back(catalogue.starredOf(user));
    std::vector<sp_track *> tracks;
    for (const sp_playlist *playlist : playlists) {
        for (const PlaylistEntry &entry : playlist->entries) {
            if (entry.track->isListed && !contains(tracks, entry.track))
                tracks.push_back(entry.track);
        }
    }
    return tracks;
}

} // namespace

sp_search *sp_search_create(sp_session *session, const char *query, int trackOffset, int trackCount,
                            int albumOffset, int albumCount, int artistOffset, int artistCount,
                            int playlistOffset, int playlistCount, unsigned,
                            void (*completed)(sp_search *, void *), void *userdata)
{
    sp_search *request = start(session, completed, userdata, [=](sp_search &self, Catalogue &catalogue) {
        const Words words = wordsOf(self.query);
        self.tracks = search(byPopularity(catalogue.tracks.listed()), words, {trackOffset, trackCount},
                             self.totalTracks);
        self.albums = search(catalogue.albums.listed(), words, {albumOffset, albumCount}, self.totalAlbums);
        self.artists =
            search(catalogue.artists.listed(), words, {artistOffset, artistCount}, self.totalArtists);
        for (sp_playlist *found : search(catalogue.playlists.listed(), words, {playlistOffset, playlistCount},
                                         self.totalPlaylists)) {
            const std::string image =
                found->image ? "spotify:image:" + hexOf({found->image->begin(), found->image->end()}) : "";
            self.playlists.push_back({found, found->name, "spotify:playlist:" + found->id, image});
        }
        if (self.totalTracks + self.totalPlaylists == 0)
            self.suggestion = suggestionFor(words, catalogue);
        return SP_ERROR_OK;
    });
    if (request)
        request->query = query;
    return request;
}

sp_albumbrowse *sp_albumbrowse_create(sp_session *session, sp_album *album,
                                      void (*completed)(sp_albumbrowse *, void *), void *userdata)
{
    return start(session, completed, userdata, [=](sp_albumbrowse &self, Catalogue &) {
        if (!album->isListed)
            return SP_ERROR_OTHER_PERMANENT;
        self.album = album;
        self.artist = album->artist;
        self.tracks = album->tracks;
        self.copyrights = album->copyrights;
        return SP_ERROR_OK;
    });
}

sp_artistbrowse *sp_artistbrowse_create(sp_session *session, sp_artist *artist, sp_artistbrowse_type type,
                                        void (*completed)(sp_artistbrowse *, void *), void *userdata)
{
    return start(session, completed, userdata, [=](sp_artistbrowse &self, Catalogue &catalogue) {
        if (type < SP_ARTISTBROWSE_FULL || type > SP_ARTISTBROWSE_NO_ALBUMS)
            return SP_ERROR_INVALID_INDATA;
        self.artist = artist;
        const auto tracks = filtered(catalogue.tracks.listed(),
                                     [=](auto *track) { return contains(track->artists, artist); });
        self.tracks = slice(byPopularity(tracks), {0, topHits});
        if (type != SP_ARTISTBROWSE_NO_ALBUMS)
            self.albums =
                filtered(catalogue.albums.listed(), [=](auto *album) { return album->artist == artist; });
        return SP_ERROR_OK;
    });
}

sp_toplistbrowse *sp_toplistbrowse_create(sp_session *session, sp_toplisttype type, sp_toplistregion region,
                                          const char *userName, void (*completed)(sp_toplistbrowse *, void *),
                                          void *userdata)
{
    const std::string name = userName ? userName : "";
    return start(session, completed, userdata, [=](sp_toplistbrowse &self, Catalogue &catalogue) {
        if (type < SP_TOPLIST_TYPE_ARTISTS || type > SP_TOPLIST_TYPE_TRACKS)
            return SP_ERROR_INVALID_INDATA;
        const bool isPersonal = region == SP_TOPLIST_REGION_USER;
        const sp_user *user = name.empty() ? session->user : catalogue.users.find(name);
        if (isPersonal && !user)
            return SP_ERROR_NO_SUCH_USER;
        std::set<Handle *> ranked;
        const auto rank = [&](auto &list, auto *item) {
            if (ranked.insert(item).second)
                list.push_back(item);
        };
        for (sp_track *track :
             byPopularity(isPersonal ? favouritesOf(*user, catalogue) : catalogue.tracks.listed())) {
            if (type == SP_TOPLIST_TYPE_TRACKS)
                rank(self.tracks, track);
            else if (type == SP_TOPLIST_TYPE_ALBUMS)
                rank(self.albums, track->album);
            else
                rank(self.artists, track->album->artist);
        }
        return SP_ERROR_OK;
    });
}

// clang-format off
#define STATE_OF(request) \
    bool request##_is_loaded(request *self) { return self->error == SP_ERROR_OK; } \
    sp_error request##_error(request *self) { return self->error; }
#define LIST_OF(request, item, kind) \
    int request##_num_##item##s(request *self) { return int(self->kind##s.size()); } \
    sp_##kind *request##_##item(request *self, int index) { return itemAt(self->kind##s, index); }

STATE_OF(sp_search)
LIST_OF(sp_search, track, track)
LIST_OF(sp_search, album, album)
LIST_OF(sp_search, artist, artist)
const char *sp_search_query(sp_search *self) { return self->query.c_str(); }
const char *sp_search_did_you_mean(sp_search *self) { return self->suggestion.c_str(); }
int sp_search_total_tracks(sp_search *self) { return self->totalTracks; }
int sp_search_total_albums(sp_search *self) { return self->totalAlbums; }
int sp_search_total_artists(sp_search *self) { return self->totalArtists; }
int sp_search_total_playlists(sp_search *self) { return self->totalPlaylists; }
int sp_search_num_playlists(sp_search *self) { return int(self->playlists.size()); }
sp_playlist *sp_search_playlist(sp_search *self, int index) { return itemAt(self->playlists, index).playlist; }
const char *sp_search_playlist_name(sp_search *self, int index) { return itemAt(self->playlists, index).name.c_str(); }
const char *sp_search_playlist_uri(sp_search *self, int index) { return itemAt(self->playlists, index).uri.c_str(); }
const char *sp_search_playlist_image_uri(sp_search *self, int index) { return itemAt(self->playlists, index).imageUri.c_str(); }

STATE_OF(sp_albumbrowse)
LIST_OF(sp_albumbrowse, track, track)
sp_album *sp_albumbrowse_album(sp_albumbrowse *self) { return self->album; }
sp_artist *sp_albumbrowse_artist(sp_albumbrowse *self) { return self->artist; }
int sp_albumbrowse_num_copyrights(sp_albumbrowse *self) { return int(self->copyrights.size()); }
const char *sp_albumbrowse_copyright(sp_albumbrowse *self, int index) { return itemAt(self->copyrights, index).c_str(); }

STATE_OF(sp_artistbrowse)
LIST_OF(sp_artistbrowse, album, album)
LIST_OF(sp_artistbrowse, tophit_track, track)
sp_artist *sp_artistbrowse_artist(sp_artistbrowse *self) { return self->artist; }

STATE_OF(sp_toplistbrowse)
LIST_OF(sp_toplistbrowse, track, track)
LIST_OF(sp_toplistbrowse, album, album)
LIST_OF(sp_toplistbrowse, artist, artist)
// clang-format on

#include "items.h"

#include "methods.h"

namespace {

template <auto target>
void createFromLink(jspp::function_context &call)
{
    call.return_interface(wrap(target(linkOf(call).get())));
}

/// Stars its argument, not the object that it is called on.
void setStarred(Track &self, jspp::function_context &call)
{
    const auto starred = call.interface<Track>(0);
    const bool star = call.boolean(1);
    sp_track *const track = required(starred->handle());
    sp_track_set_starred(self.getSession(), &track, 1, star);
}

const Method<Track> trackMembers[] = {
    {"album", "", answers<sp_track_album>},
    {"index", "", answers<sp_track_index>},
    {"isPlaceholder", "", answers<sp_track_is_placeholder>},
    {"popularity", "", answers<sp_track_popularity>},
    {"name", "", answers<sp_track_name>},
    {"isLocal", "", answers<sp_track_is_local>},
    {"artist", "n", answers<sp_track_artist>},
    {"numArtists", "", answers<sp_track_num_artists>},
    {"setStarred", "-b", setStarred},
    {"isLoaded", "", answers<sp_track_is_loaded>},
    {"disc", "", answers<sp_track_disc>},
    {"error", "", answers<sp_track_error>},
    {"duration", "", answers<sp_track_duration>},
    {"getAvailability", "", answers<sp_track_get_availability>},
    {"isStarred", "", answers<sp_track_is_starred>},
};

const Method<Album> albumMembers[] = {
    {"name", "", answers<sp_album_name>},
    {"artist", "", answers<sp_album_artist>},
    {"cover", "", answers<sp_album_cover>},
    {"isLoaded", "", answers<sp_album_is_loaded>},
    {"albumType", "", answers<sp_album_type>},
    {"year", "", answers<sp_album_year>},
    {"isAvailable", "", answers<sp_album_is_available>},
};

const Method<Artist> artistMembers[] = {
    {"name", "", answers<sp_artist_name>},
    {"isLoaded", "", answers<sp_artist_is_loaded>},
    {"portrait", "", answers<sp_artist_portrait>},
};

const Method<User> userMembers[] = {
    {"picture", "", answers<sp_user_picture>},
    {"displayName", "", answers<sp_user_display_name>},
    {"canonicalName", "", answers<sp_user_canonical_name>},
    {"isLoaded", "", answers<sp_user_is_loaded>},
    {"relationType", "", answers<sp_user_relation_type>},
    {"fullName", "", answers<sp_user_full_name>},
};

} // namespace

Track::Track() : Wrapper(createFromLink<sp_link_as_track>) {}

Track::Track(sp_track *handle, opera::shared_ptr<LibWrapper> library)
    : Wrapper(handle, std::move(library), trackMembers)
{
}

Album::Album() : Wrapper(createFromLink<sp_link_as_album>) {}

Album::Album(sp_album *handle, opera::shared_ptr<LibWrapper> library)
    : Wrapper(handle, std::move(library), albumMembers)
{
}

Artist::Artist() : Wrapper(createFromLink<sp_link_as_artist>) {}

Artist::Artist(sp_artist *handle, opera::shared_ptr<LibWrapper> library)
    : Wrapper(handle, std::move(library), artistMembers)
{
}

User::User(sp_user *handle, opera::shared_ptr<LibWrapper> library)
    : Wrapper(handle, std::move(library), userMembers)
{
}

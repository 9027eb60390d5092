// Links, tracks, albums, artists and images.

#include "session.h"

#include <unistd.h>

using namespace velmo::music;

namespace {

sp_link *makeLink(const std::string &kind, const std::string &id)
{
    const auto link = std::make_shared<sp_link>();
    link->kind = kind;
    link->id = id;
    return handOut(link.get());
}

template <class T>
T *target(const sp_link *link, const char *kind, Shelf<T> Catalogue::*shelf)
{
    return sp_session::current && link->kind == kind ? (sp_session::current->catalogue.*shelf).find(link->id)
                                                     : nullptr;
}

} // namespace

sp_link *sp_link_create_from_string(const char *text)
{
    for (const std::string kind : {"track", "album", "artist", "playlist"}) {
        const std::string start = "spotify:" + kind + ":";
        if (std::string_view(text).substr(0, start.size()) == start && text[start.size()])
            return makeLink(kind, text + start.size());
    }
    return nullptr;
}

int sp_link_as_string(sp_link *link, char *buffer, int size)
{
    return snprintf(buffer, size, "spotify:%s:%s", link->kind.c_str(), link->id.c_str());
}

sp_track_availability sp_track_get_availability(sp_session *, sp_track *track)
{
    if (!track->isListed)
        return SP_TRACK_AVAILABILITY_UNAVAILABLE;
    return access(pathOf(track->file).c_str(), R_OK) == 0 ? SP_TRACK_AVAILABILITY_AVAILABLE
                                                          : SP_TRACK_AVAILABILITY_NOT_STREAMABLE;
}

sp_image *sp_image_create(sp_session *session, const uint8_t *id)
{
    const auto image = std::make_shared<sp_image>();
    std::copy_n(id, image->id.size(), image->id.begin());
    const std::string file = session->catalogue.fileOf(image->id);
    if (file.empty())
        return nullptr;
    session->post([image, file] {
        image->data = readFile(pathOf(file));
        image->error = image->data.empty() ? SP_ERROR_OTHER_PERMANENT : SP_ERROR_OK;
        image->listeners.each([&](auto loaded, void *userdata) { loaded(image.get(), userdata); });
    });
    return handOut(image.get());
}

void sp_image_add_load_callback(sp_image *image, void (*loaded)(sp_image *, void *), void *userdata)
{
    image->listeners.add(loaded, userdata);
}

void sp_image_remove_load_callback(sp_image *image, void (*loaded)(sp_image *, void *), void *userdata)
{
    image->listeners.remove(loaded, userdata);
}

const void *sp_image_data(sp_image *image, size_t *size)
{
    *size = image->data.size();
    return image->data.data();
}

sp_imageformat sp_image_format(sp_image *image)
{
    return image->data.compare(0, 2, "\xff\xd8") == 0 ? SP_IMAGE_FORMAT_JPEG : SP_IMAGE_FORMAT_UNKNOWN;
}

// clang-format off
sp_link *sp_link_create_from_track(sp_track *track, int) { return makeLink("track", track->id); }
sp_link *sp_link_create_from_playlist(sp_playlist *playlist) { return playlist->isListed ? makeLink("playlist", playlist->id) : nullptr; }
sp_track *sp_link_as_track(sp_link *link) { return target(link, "track", &Catalogue::tracks); }
sp_album *sp_link_as_album(sp_link *link) { return target(link, "album", &Catalogue::albums); }
sp_artist *sp_link_as_artist(sp_link *link) { return target(link, "artist", &Catalogue::artists); }

bool sp_track_is_loaded(sp_track *) { return true; }
sp_error sp_track_error(sp_track *track) { return track->isListed ? SP_ERROR_OK : SP_ERROR_OTHER_PERMANENT; }
const char *sp_track_name(sp_track *track) { return track->name.c_str(); }
sp_album *sp_track_album(sp_track *track) { return track->album; }
int sp_track_num_artists(sp_track *track) { return int(track->artists.size()); }
sp_artist *sp_track_artist(sp_track *track, int index) { return itemAt(track->artists, index); }
int sp_track_disc(sp_track *track) { return track->disc; }
int sp_track_index(sp_track *track) { return track->index; }
int sp_track_duration(sp_track *track) { return track->duration; }
int sp_track_popularity(sp_track *track) { return track->popularity; }
bool sp_track_is_placeholder(sp_track *track) { return !track->album; }
bool sp_track_is_local(sp_session *, sp_track *) { return false; }

bool sp_album_is_loaded(sp_album *) { return true; }
bool sp_album_is_available(sp_album *album) { return album->isListed; }
const char *sp_album_name(sp_album *album) { return album->name.c_str(); }
sp_artist *sp_album_artist(sp_album *album) { return album->artist; }
sp_albumtype sp_album_type(sp_album *album) { return album->type; }
int sp_album_year(sp_album *album) { return album->year; }
const uint8_t *sp_album_cover(sp_album *album, unsigned) { return idOf(album->cover); }

bool sp_artist_is_loaded(sp_artist *) { return true; }
const char *sp_artist_name(sp_artist *artist) { return artist->name.c_str(); }
const uint8_t *sp_artist_portrait(sp_artist *artist, unsigned) { return idOf(artist->portrait); }

bool sp_image_is_loaded(sp_image *image) { return image->error == SP_ERROR_OK; }
sp_error sp_image_error(sp_image *image) { return image->error; }
const uint8_t *sp_image_image_id(sp_image *image) { return image->id.data(); }
// clang-format on

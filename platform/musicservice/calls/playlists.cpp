// Playlists, stars and containers.

#include "session.h"

#include <cstring>
#include <ctime>
#include <utility>

using namespace velmo::music;

namespace {

sp_user *userNamed(sp_session *session, const char *name)
{
    return session->user ? session->catalogue.users.find(name) : nullptr;
}

sp_playlist *target(sp_session *session, const sp_link *link)
{
    return session->user && link->kind == "playlist" ? session->catalogue.playlists.find(link->id) : nullptr;
}

sp_playlistcontainer *containerOf(sp_session *session, const sp_user *user)
{
    sp_playlistcontainer *container = user ? user->container.get() : nullptr;
    if (container && !container->isLoaded) {
        session->post([container] {
            if (std::exchange(container->isLoaded, true))
                return;
            container->listeners.each([&](const sp_playlistcontainer_callbacks *callbacks, void *userdata) {
                if (callbacks->container_loaded)
                    callbacks->container_loaded(container, userdata);
            });
        });
    }
    return container;
}

/// The change gets the entries as the files have them now, and says whether it could be made.
sp_error edit(sp_playlist *playlist, const std::function<bool(std::vector<PlaylistEntry> &)> &change)
{
    sp_session *session = sp_session::current;
    session->catalogue.refreshPeople();
    if (!session->user || !playlist->isListed ||
        (playlist->owner != session->user && !playlist->isCollaborative))
        return SP_ERROR_PERMISSION_DENIED;
    std::vector<PlaylistEntry> entries = playlist->entries;
    return change(entries) ? session->catalogue.setEntries(*playlist, entries) : SP_ERROR_INDEX_OUT_OF_RANGE;
}

PlaylistEntry newEntry(sp_session *session, sp_track *track)
{
    return {track, session->user, int(time(nullptr)), false, {}};
}

template <class Entries>
auto findTrack(Entries &entries, const sp_track *track)
{
    return std::find_if(entries.begin(), entries.end(),
                        [=](const PlaylistEntry &entry) { return entry.track == track; });
}

bool isFolder(sp_playlist_type type)
{
    return type == SP_PLAYLIST_TYPE_START_FOLDER || type == SP_PLAYLIST_TYPE_END_FOLDER;
}

} // namespace

sp_playlist *sp_playlist_create(sp_session *session, sp_link *link)
{
    return handOut(target(session, link));
}

sp_playlist *sp_session_inbox_create(sp_session *session)
{
    return session->user ? handOut(session->catalogue.inboxOf(*session->user)) : nullptr;
}

sp_playlist *sp_session_starred_create(sp_session *session)
{
    return session->user ? handOut(session->catalogue.starredOf(*session->user)) : nullptr;
}

sp_playlist *sp_session_starred_for_user_create(sp_session *session, const char *userName)
{
    const sp_user *user = userNamed(session, userName);
    return user ? handOut(session->catalogue.starredOf(*user)) : nullptr;
}

sp_playlistcontainer *sp_session_playlistcontainer(sp_session *session)
{
    return containerOf(session, session->user);
}

sp_playlistcontainer *sp_session_publishedcontainer_for_user_create(sp_session *session, const char *userName)
{
    return handOut(containerOf(session, userNamed(session, userName)));
}

bool sp_track_is_starred(sp_session *session, sp_track *track)
{
    if (!session->user)
        return false;
    const auto &entries = session->catalogue.starredOf(*session->user)->entries;
    return findTrack(entries, track) != entries.end();
}

sp_error sp_track_set_starred(sp_session *session, sp_track *const *tracks, int count, bool star)
{
    if (!session->user)
        return SP_ERROR_PERMISSION_DENIED;
    return edit(session->catalogue.starredOf(*session->user), [&](std::vector<PlaylistEntry> &entries) {
        for (int i = 0; i < count; ++i) {
            const auto found = findTrack(entries, tracks[i]);
            if (star && found == entries.end())
                entries.push_back(newEntry(session, tracks[i]));
            else if (!star && found != entries.end())
                entries.erase(found);
        }
        return true;
    });
}

sp_error sp_playlist_add_tracks(sp_playlist *playlist, sp_track *const *tracks, int count, int position,
                                sp_session *session)
{
    return edit(playlist, [&](std::vector<PlaylistEntry> &entries) {
        if (size_t(position) > entries.size())
            return false;
        for (int i = 0; i < count; ++i)
            entries.insert(entries.begin() + position + i, newEntry(session, tracks[i]));
        return true;
    });
}

sp_error sp_playlist_track_set_seen(sp_playlist *playlist, int index, bool seen)
{
    return edit(playlist, [&](std::vector<PlaylistEntry> &entries) {
        if (size_t(index) >= entries.size())
            return false;
        entries[index].seen = seen;
        return true;
    });
}

void sp_playlist_add_callbacks(sp_playlist *playlist, const sp_playlist_callbacks *callbacks, void *userdata)
{
    playlist->listeners.add(callbacks, userdata);
}

void sp_playlist_remove_callbacks(sp_playlist *playlist, const sp_playlist_callbacks *callbacks,
                                  void *userdata)
{
    playlist->listeners.remove(callbacks, userdata);
}

const char *sp_playlist_get_description(sp_playlist *playlist)
{
    return playlist->description.empty() ? nullptr : playlist->description.c_str();
}

bool sp_playlist_get_image(sp_playlist *playlist, uint8_t *id)
{
    if (playlist->image)
        std::copy(playlist->image->begin(), playlist->image->end(), id);
    return playlist->image.has_value();
}

sp_error sp_playlist_set_in_ram(sp_session *session, sp_playlist *playlist, bool inRam)
{
    if (std::exchange(playlist->isInRam, inRam) != inRam)
        session->catalogue.tell(playlist, &sp_playlist_callbacks::playlist_state_changed);
    return SP_ERROR_OK;
}

sp_error sp_playlist_update_subscribers(sp_session *session, sp_playlist *playlist)
{
    session->catalogue.tell(playlist, &sp_playlist_callbacks::subscribers_changed);
    return SP_ERROR_OK;
}

sp_subscribers *sp_playlist_subscribers(sp_playlist *playlist)
{
    const size_t count = playlist->subscribers.size();
    auto *record = new sp_subscribers{unsigned(count), new char *[count]};
    for (size_t i = 0; i < count; ++i)
        record->subscribers[i] = strdup(playlist->subscribers[i].c_str());
    return record;
}

void sp_playlist_subscribers_free(sp_subscribers *record)
{
    std::for_each_n(record->subscribers, record->count, free);
    delete[] record->subscribers;
    delete record;
}

void sp_playlistcontainer_add_callbacks(sp_playlistcontainer *container,
                                        const sp_playlistcontainer_callbacks *callbacks, void *userdata)
{
    container->listeners.add(callbacks, userdata);
}

void sp_playlistcontainer_remove_callbacks(sp_playlistcontainer *container,
                                           const sp_playlistcontainer_callbacks *callbacks, void *userdata)
{
    container->listeners.remove(callbacks, userdata);
}

sp_playlist_type sp_playlistcontainer_playlist_type(sp_playlistcontainer *container, int index)
{
    const sp_playlist *playlist = itemAt(container->playlists, index);
    return playlist ? playlist->type : SP_PLAYLIST_TYPE_PLACEHOLDER;
}

sp_error sp_playlistcontainer_playlist_folder_name(sp_playlistcontainer *container, int index, char *buffer,
                                                   int size)
{
    if (!isFolder(sp_playlistcontainer_playlist_type(container, index)))
        return SP_ERROR_INDEX_OUT_OF_RANGE;
    snprintf(buffer, size, "%s", container->playlists[index]->name.c_str());
    return SP_ERROR_OK;
}

uint64_t sp_playlistcontainer_playlist_folder_id(sp_playlistcontainer *container, int index)
{
    if (!isFolder(sp_playlistcontainer_playlist_type(container, index)))
        return 0;
    return std::stoull(hexOf(digestOf(container->playlists[index]->name)).substr(0, 12), nullptr, 16);
}

sp_playlist *sp_playlistcontainer_add_playlist(sp_playlistcontainer *container, sp_link *link)
{
    sp_session *session = sp_session::current;
    sp_playlist *playlist = target(session, link);
    if (!playlist || container->owner != session->user || contains(container->playlists, playlist))
        return nullptr;
    const sp_error error = session->catalogue.edit(*session->user, "playlists",
                                                   [&](Json::Value &ids) { ids.append(playlist->id); });
    return error ? nullptr : playlist;
}

// clang-format off
bool sp_playlist_is_loaded(sp_playlist *playlist) { return playlist->isListed; }
bool sp_playlist_is_collaborative(sp_playlist *playlist) { return playlist->isCollaborative; }
bool sp_playlist_has_pending_changes(sp_playlist *) { return false; }
const char *sp_playlist_name(sp_playlist *playlist) { return playlist->name.c_str(); }
sp_user *sp_playlist_owner(sp_playlist *playlist) { return playlist->owner; }
bool sp_playlist_is_in_ram(sp_session *, sp_playlist *playlist) { return playlist->isInRam; }
sp_error sp_playlist_set_autolink_tracks(sp_playlist *, bool) { return SP_ERROR_OK; }
unsigned sp_playlist_num_subscribers(sp_playlist *playlist) { return unsigned(playlist->subscribers.size()); }

int sp_playlist_num_tracks(sp_playlist *playlist) { return int(playlist->entries.size()); }
sp_track *sp_playlist_track(sp_playlist *playlist, int index) { return itemAt(playlist->entries, index).track; }
sp_user *sp_playlist_track_creator(sp_playlist *playlist, int index) { return itemAt(playlist->entries, index).creator; }
int sp_playlist_track_create_time(sp_playlist *playlist, int index) { return itemAt(playlist->entries, index).time; }
const char *sp_playlist_track_message(sp_playlist *playlist, int index) { return itemAt(playlist->entries, index).message.c_str(); }
bool sp_playlist_track_seen(sp_playlist *playlist, int index) { return itemAt(playlist->entries, index).seen; }

bool sp_playlistcontainer_is_loaded(sp_playlistcontainer *container) { return container->isLoaded; }
sp_user *sp_playlistcontainer_owner(sp_playlistcontainer *container) { return container->owner; }
int sp_playlistcontainer_num_playlists(sp_playlistcontainer *container) { return int(container->playlists.size()); }
sp_playlist *sp_playlistcontainer_playlist(sp_playlistcontainer *container, int index) { return itemAt(container->playlists, index); }
// clang-format on

// The catalogue's share that changes: users, their containers and their playlists.

#include "catalogue.h"
#include "listchanges.h"

#include <utility>

namespace velmo::music {

namespace {

using Callbacks = sp_playlist_callbacks;
using ContainerCallbacks = sp_playlistcontainer_callbacks;

template <class T>
bool update(T &value, const T &fresh)
{
    return std::exchange(value, fresh) != fresh;
}

std::vector<sp_track *> tracksOf(const std::vector<PlaylistEntry> &entries)
{
    std::vector<sp_track *> tracks;
    for (const PlaylistEntry &entry : entries)
        tracks.push_back(entry.track);
    return tracks;
}

std::vector<std::string> keysOf(const Json::Value &object)
{
    return object.isObject() ? object.getMemberNames() : std::vector<std::string>();
}

} // namespace

bool Catalogue::refreshPeople()
{
    const bool isNew = m_people.refresh();
    if (isNew)
        readPeople();
    return isNew;
}

void Catalogue::readPeople()
{
    const Json::Value &accounts = member(m_people.content(), "users");
    const Json::Value &lists = member(m_people.content(), "playlists");
    users.unlistAll();
    playlists.unlistAll();

    for (const std::string &id : keysOf(lists))
        readPlaylist(playlists.list(id), lists[id]);
    for (const std::string &id : keysOf(accounts)) {
        sp_user *user = users.list(id);
        readUser(*user, accounts[id]);
        for (sp_playlist *own : {starredOf(*user), inboxOf(*user)}) {
            if (!own->isListed)
                readPlaylist(playlists.list(own->id), {});
            own->owner = user;
        }
    }
}

void Catalogue::readUser(sp_user &user, const Json::Value &record)
{
    user.name = text(record, "name");
    user.fullName = text(record, "fullName");
    user.picture = text(record, "picture");
    user.country = text(record, "country");
    user.passwordDigest = text(record, "passwordDigest");
    user.message = text(record, "message");
    user.trialDays = number(record, "trialDays");
    user.unacceptedLicenses = texts(record, "unacceptedLicenses");
    user.friends.clear();
    for (const std::string &id : texts(record, "friends"))
        user.friends.push_back(users[id]);
    user.container->owner = &user;
    takePlaylists(user.container.get(), texts(record, "playlists"));
}

void Catalogue::readPlaylist(sp_playlist *playlist, const Json::Value &record)
{
    playlist->owner = userNamed(text(record, "owner"));
    if (update(playlist->name, text(record, "name")))
        tell(playlist, &Callbacks::playlist_renamed);
    if (update(playlist->isCollaborative, flag(record, "collaborative")))
        tell(playlist, &Callbacks::playlist_state_changed);
    if (update(playlist->subscribers, texts(record, "subscribers")))
        tell(playlist, &Callbacks::subscribers_changed);
    if (update(playlist->description, text(record, "description")))
        m_post([=] { call(playlist, &Callbacks::description_changed, playlist->description.c_str()); });
    if (update(playlist->image, pictureOf(text(record, "image"))))
        m_post([=] { call(playlist, &Callbacks::image_changed, idOf(playlist->image)); });

    std::vector<PlaylistEntry> entries;
    for (const Json::Value &line : member(record, "tracks")) {
        entries.push_back({tracks[line.isString() ? line.asString() : text(line, "track")],
                           line.isString() ? playlist->owner : userNamed(text(line, "creator")),
                           number(line, "time"), flag(line, "seen"), text(line, "message")});
    }
    takeEntries(playlist, std::move(entries));
}

void Catalogue::takeEntries(sp_playlist *playlist, std::vector<PlaylistEntry> entries)
{
    const std::vector<PlaylistEntry> before = std::exchange(playlist->entries, std::move(entries));
    const std::vector<sp_track *> now = tracksOf(playlist->entries);
    const ListChanges changes(tracksOf(before), now);

    if (!changes.isEmpty()) {
        m_post([=] {
            call(playlist, &Callbacks::playlist_update_in_progress, false);
            if (!changes.removed.empty())
                call(playlist, &Callbacks::tracks_removed, changes.removed.data(),
                     int(changes.removed.size()));
            for (const ListChanges::Move &move : changes.moves)
                call(playlist, &Callbacks::tracks_moved, &move.from, 1, move.to);
            for (const ListChanges::Run &run : changes.added)
                call(playlist, &Callbacks::tracks_added, &now[run.position], run.count, run.position);
            call(playlist, &Callbacks::playlist_update_in_progress, true);
        });
    }

    for (int i = 0; i < int(now.size()); ++i) {
        if (changes.origins[i] < 0)
            continue;
        const PlaylistEntry &old = before[changes.origins[i]], &entry = playlist->entries[i];
        if (entry.creator != old.creator || entry.time != old.time)
            tell(playlist, &Callbacks::track_created_changed, i, entry.creator, entry.time);
        if (entry.seen != old.seen)
            tell(playlist, &Callbacks::track_seen_changed, i, entry.seen);
        if (entry.message != old.message)
            m_post([=] { call(playlist, &Callbacks::track_message_changed, i, entry.message.c_str()); });
    }
}

void Catalogue::takePlaylists(sp_playlistcontainer *container, const std::vector<std::string> &ids)
{
    std::vector<sp_playlist *> now;
    for (const std::string &id : ids) {
        sp_playlist *playlist = now.emplace_back(playlists[id]);
        const bool opens = id[0] == '[', closes = id[0] == ']';
        playlist->type = opens                ? SP_PLAYLIST_TYPE_START_FOLDER
                         : closes             ? SP_PLAYLIST_TYPE_END_FOLDER
                         : playlist->isListed ? SP_PLAYLIST_TYPE_PLAYLIST
                                              : SP_PLAYLIST_TYPE_PLACEHOLDER;
        if (opens || closes)
            playlist->name = id.substr(1);
    }

    const std::vector<sp_playlist *> before = std::exchange(container->playlists, now);
    const ListChanges changes(before, now);
    for (auto last = changes.removed.rbegin(); last != changes.removed.rend(); ++last)
        tell(container, &ContainerCallbacks::playlist_removed, before[*last], *last);
    for (const ListChanges::Move &move : changes.moves)
        tell(container, &ContainerCallbacks::playlist_moved, now[move.finalPosition], move.from, move.to);
    for (const ListChanges::Run &run : changes.added) {
        for (int i = run.position; i < run.position + run.count; ++i)
            tell(container, &ContainerCallbacks::playlist_added, now[i], i);
    }
}

sp_error Catalogue::change(const char *group, const std::string &id, const char *key,
                           const std::function<void(Json::Value &)> &edit)
{
    refreshPeople();
    Json::Value people = m_people.content();
    try {
        edit(people[group][id][key]);
    } catch (const Json::Exception &) {
        return SP_ERROR_INVALID_INDATA;
    }
    if (!m_people.save(people))
        return SP_ERROR_OTHER_TRANSIENT;
    readPeople();
    return SP_ERROR_OK;
}

sp_error Catalogue::edit(const sp_user &user, const char *key, const std::function<void(Json::Value &)> &edit)
{
    return change("users", user.id, key, edit);
}

sp_error Catalogue::setEntries(const sp_playlist &playlist, const std::vector<PlaylistEntry> &entries)
{
    Json::Value lines(Json::arrayValue);
    for (const PlaylistEntry &entry : entries) {
        Json::Value &line = lines.append({});
        line["track"] = entry.track->id;
        line["creator"] = entry.creator ? entry.creator->id : "";
        line["time"] = entry.time;
        line["seen"] = entry.seen;
        line["message"] = entry.message;
    }
    return change("playlists", playlist.id, "tracks", [&](Json::Value &stored) { stored = lines; });
}

} // namespace velmo::music

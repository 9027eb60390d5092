#pragma once

#include "files.h"
#include "handles.h"

#include <functional>
#include <map>

namespace velmo::music {

/// The items of one kind. An id keeps its item for good, so that handles outlast a change of the files.
template <class T>
class Shelf {
public:
    /// Makes an unlisted one for an id that is new.
    T *operator[](const std::string &id)
    {
        std::shared_ptr<T> &item = m_items[id];
        if (!item) {
            item = std::make_shared<T>();
            item->id = id;
        }
        return item.get();
    }

    /// Null unless it is listed.
    T *find(const std::string &id) const
    {
        const auto found = m_items.find(id);
        return found != m_items.end() && found->second->isListed ? found->second.get() : nullptr;
    }

    T *list(const std::string &id)
    {
        T *item = (*this)[id];
        if (!item->isListed)
            m_listed.push_back(item);
        item->isListed = true;
        return item;
    }

    void unlistAll()
    {
        for (T *item : m_listed)
            item->isListed = false;
        m_listed.clear();
    }

    /// In the files' order.
    const std::vector<T *> &listed() const { return m_listed; }

private:
    std::map<std::string, std::shared_ptr<T>> m_items;
    std::vector<T *> m_listed;
};

/// All that the service knows, as its two files say it: the music, and the people with their playlists.
/// Owned by the session, on the program's thread. Whoever changes the files, the listeners of playlists and
/// containers are told the differences.
class Catalogue {
public:
    /// Runs a task when the session next processes its events.
    using Post = std::function<void(std::function<void()>)>;

    struct News {
        bool ofMusic, ofPeople;
    };

    explicit Catalogue(Post post) : m_post(std::move(post)) {}

    /// Reads the files that have changed.
    News refresh();
    bool refreshPeople();
    bool isReachable() const { return m_music.content().isObject() && m_people.content().isObject(); }

    /// Changes a member of a user or a playlist in the people's file. The edit gets the member as it stands.
    sp_error edit(const sp_user &user, const char *key, const std::function<void(Json::Value &)> &edit);
    sp_error setEntries(const sp_playlist &playlist, const std::vector<PlaylistEntry> &entries);

    sp_playlist *starredOf(const sp_user &user) { return playlists["starred-" + user.id]; }
    sp_playlist *inboxOf(const sp_user &user) { return playlists["inbox-" + user.id]; }
    /// Empty for an id that was never given out.
    std::string fileOf(const ImageId &id) const;

    template <class Owner, class Callback, class... Arguments>
    void tell(Owner *owner, Callback callback, Arguments... arguments)
    {
        m_post([=] { call(owner, callback, arguments...); });
    }

    Shelf<sp_artist> artists;
    Shelf<sp_album> albums;
    Shelf<sp_track> tracks;
    Shelf<sp_user> users;
    Shelf<sp_playlist> playlists;

private:
    template <class Owner, class Callback, class... Arguments>
    static void call(Owner *owner, Callback callback, Arguments... arguments)
    {
        owner->listeners.each([&](const auto *callbacks, void *userdata) {
            if (callbacks->*callback)
                (callbacks->*callback)(owner, arguments..., userdata);
        });
    }

    void readMusic();
    void readAlbum(sp_album &album, const Json::Value &record);
    void readPeople();
    void readUser(sp_user &user, const Json::Value &record);
    void readPlaylist(sp_playlist *playlist, const Json::Value &record);
    void takeEntries(sp_playlist *playlist, std::vector<PlaylistEntry> entries);
    void takePlaylists(sp_playlistcontainer *container, const std::vector<std::string> &ids);
    sp_error change(const char *group, const std::string &id, const char *key,
                    const std::function<void(Json::Value &)> &edit);
    sp_user *userNamed(const std::string &name) { return name.empty() ? nullptr : users[name]; }
    Picture pictureOf(const std::string &file);

    const Post m_post;
    WatchedFile m_music{"catalogue.json"};
    WatchedFile m_people{"people.json"};
    std::map<ImageId, std::string> m_pictures;
};

} // namespace velmo::music

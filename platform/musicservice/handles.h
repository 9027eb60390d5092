#pragma once

/// What stands behind the handles. They point at each other with plain pointers: the catalogue keeps all that
/// it has ever listed until the session ends.

#include <musicservice/api.h>

#include <algorithm>
#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace velmo::music {

/// Lives as long as the library shares it or the program holds a reference.
class Handle : public std::enable_shared_from_this<Handle> {
public:
    virtual ~Handle() = default;

    void addReference();
    void release();

private:
    int m_references = 0;
    std::shared_ptr<Handle> m_self;
};

/// With a reference for the caller, unless it is null.
template <class T>
T *handOut(T *handle)
{
    if (handle)
        handle->addReference();
    return handle;
}

/// The callbacks that the program has added to one handle.
template <class Callbacks>
class Listeners {
public:
    void add(Callbacks callbacks, void *userdata) { m_entries.emplace_back(callbacks, userdata); }

    void remove(Callbacks callbacks, void *userdata)
    {
        if (const auto found = find({callbacks, userdata}); found != m_entries.end())
            m_entries.erase(found);
    }

    /// A listener may remove any other meanwhile.
    template <class Call>
    void each(Call call)
    {
        for (const Entry &entry : std::vector(m_entries)) {
            if (find(entry) != m_entries.end())
                call(entry.first, entry.second);
        }
    }

private:
    using Entry = std::pair<Callbacks, void *>;
    auto find(const Entry &entry) { return std::find(m_entries.begin(), m_entries.end(), entry); }

    std::vector<Entry> m_entries;
};

/// An empty item when the index is out of range.
template <class T>
const T &itemAt(const std::vector<T> &list, int index)
{
    static const T none{};
    return size_t(index) < list.size() ? list[index] : none;
}

template <class T, class Item>
bool contains(const std::vector<T> &list, const Item &item)
{
    return std::find(list.begin(), list.end(), item) != list.end();
}

using ImageId = std::array<uint8_t, SP_IMAGE_ID_SIZE>;
using Picture = std::optional<ImageId>;

inline const uint8_t *idOf(const Picture &picture)
{
    return picture ? picture->data() : nullptr;
}

/// Something with an id in the files.
struct Item : Handle {
    std::string id;
    std::string name;
    /// The files describe it now.
    bool isListed = false;
};

struct PlaylistEntry {
    sp_track *track = nullptr;
    sp_user *creator = nullptr;
    int time = 0;
    bool seen = false;
    std::string message;
};

/// What a search or a browse has found.
struct Request : Handle {
    sp_error error = SP_ERROR_IS_LOADING;
    sp_album *album = nullptr;
    sp_artist *artist = nullptr;
    std::vector<sp_track *> tracks;
    std::vector<sp_album *> albums;
    std::vector<sp_artist *> artists;
};

} // namespace velmo::music

struct sp_artist : velmo::music::Item {
    velmo::music::Picture portrait;
};

struct sp_album : velmo::music::Item {
    sp_artist *artist = nullptr;
    sp_albumtype type = SP_ALBUMTYPE_UNKNOWN;
    int year = 0;
    velmo::music::Picture cover;
    std::vector<std::string> copyrights;
    std::vector<sp_track *> tracks;
};

struct sp_track : velmo::music::Item {
    sp_album *album = nullptr;
    std::vector<sp_artist *> artists;
    std::string file;
    int disc = 0;
    int index = 0;
    int duration = 0;
    int popularity = 0;
};

struct sp_playlist : velmo::music::Item {
    sp_playlist_type type = SP_PLAYLIST_TYPE_PLAYLIST;
    sp_user *owner = nullptr;
    std::string description;
    velmo::music::Picture image;
    bool isCollaborative = false;
    bool isInRam = true;
    std::vector<std::string> subscribers;
    std::vector<velmo::music::PlaylistEntry> entries;
    velmo::music::Listeners<const sp_playlist_callbacks *> listeners;
};

struct sp_playlistcontainer : velmo::music::Handle {
    sp_user *owner = nullptr;
    bool isLoaded = false;
    std::vector<sp_playlist *> playlists;
    velmo::music::Listeners<const sp_playlistcontainer_callbacks *> listeners;
};

struct sp_user : velmo::music::Item {
    std::string fullName;
    std::string picture;
    std::string country;
    std::string passwordDigest;
    std::string message;
    int trialDays = 0;
    std::vector<std::string> unacceptedLicenses;
    std::vector<sp_user *> friends;
    std::shared_ptr<sp_playlistcontainer> container = std::make_shared<sp_playlistcontainer>();
};

struct sp_link : velmo::music::Handle {
    std::string kind;
    std::string id;
};

struct sp_image : velmo::music::Handle {
    velmo::music::ImageId id;
    sp_error error = SP_ERROR_IS_LOADING;
    std::string data;
    velmo::music::Listeners<void (*)(sp_image *, void *)> listeners;
};

struct sp_search : velmo::music::Request {
    struct FoundPlaylist {
        sp_playlist *playlist = nullptr;
        std::string name;
        std::string uri;
        std::string imageUri;
    };

    std::string query;
    std::string suggestion;
    std::vector<FoundPlaylist> playlists;
    int totalTracks = 0;
    int totalAlbums = 0;
    int totalArtists = 0;
    int totalPlaylists = 0;
};

struct sp_albumbrowse : velmo::music::Request {
    std::vector<std::string> copyrights;
};

struct sp_artistbrowse : velmo::music::Request {};
struct sp_toplistbrowse : velmo::music::Request {};

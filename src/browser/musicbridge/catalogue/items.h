#pragma once

/// The wrappers that only read: each method asks the library at the time of the call.

#include "object.h"

/// Its class object makes one from a link.
class Track : public Wrapper<sp_track, sp_track_add_ref, sp_track_release> {
public:
    Track();
    Track(sp_track *handle, opera::shared_ptr<LibWrapper> library);
};

/// Its class object makes one from a link.
class Album : public Wrapper<sp_album, sp_album_add_ref, sp_album_release> {
public:
    Album();
    Album(sp_album *handle, opera::shared_ptr<LibWrapper> library);
};

/// Its class object makes one from a link.
class Artist : public Wrapper<sp_artist, sp_artist_add_ref, sp_artist_release> {
public:
    Artist();
    Artist(sp_artist *handle, opera::shared_ptr<LibWrapper> library);
};

/// It has no class object.
class User : public Wrapper<sp_user, sp_user_add_ref, sp_user_release> {
public:
    User(sp_user *handle, opera::shared_ptr<LibWrapper> library);
};

#pragma once

/// Requests. Their "create" answers a wrapper at once; when the library has the result, the page's function
/// is called with a second one.

#include "object.h"

/// Tracks, albums, artists and playlists that match a text.
class Search : public Wrapper<sp_search, sp_search_add_ref, sp_search_release> {
public:
    Search();
    Search(sp_search *handle, opera::shared_ptr<LibWrapper> library);
};

/// An album's tracks.
class Albumbrowse : public Wrapper<sp_albumbrowse, sp_albumbrowse_add_ref, sp_albumbrowse_release> {
public:
    Albumbrowse();
    Albumbrowse(sp_albumbrowse *handle, opera::shared_ptr<LibWrapper> library);
};

/// An artist's albums and hits.
class Artistbrowse : public Wrapper<sp_artistbrowse, sp_artistbrowse_add_ref, sp_artistbrowse_release> {
public:
    Artistbrowse();
    Artistbrowse(sp_artistbrowse *handle, opera::shared_ptr<LibWrapper> library);
};

/// What is heard most.
class Toplistbrowse : public Wrapper<sp_toplistbrowse, sp_toplistbrowse_add_ref, sp_toplistbrowse_release> {
public:
    Toplistbrowse();
    Toplistbrowse(sp_toplistbrowse *handle, opera::shared_ptr<LibWrapper> library);
};

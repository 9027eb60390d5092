/*
 * Publishes the library's constants to pages, as one object per enumeration, in a map keyed by the
 * enumeration's name. The macros turn each constant into a pair of name and value, and an
 * Enumeration registers these pairs as script constants when it is constructed. Nothing here needs
 * a session or a handle.
 */
#include "enumerations.h"

#include <musicservice/types.h>

namespace {

// These are defined here and not by the library's header. The values follow from the order, 0, 1
// and 2, and pages see them, so a new one belongs at the end.
enum { SP_PLUGIN_ERROR_OK, SP_PLUGIN_ERROR_GENERAL, SP_PLUGIN_ERROR_NO_AUDIO };

struct Constant {
    const char *name;
    int value;
};

class Enumeration : public jspp::interface {
public:
    // The pairs are read only during construction, so the temporary list in the caller need not
    // outlive it.
    explicit Enumeration(std::initializer_list<Constant> constants)
    {
        for (const auto &[name, value] : constants)
            _enum(name, value);
    }
};

opera::shared_ptr<jspp::interface> of(std::initializer_list<Constant> constants)
{
    return std::make_shared<Enumeration>(constants);
}

} // namespace

// The # operator takes the argument as it is written, so the name that pages see cannot differ
// from the constant: NAMED(SP_IMAGE_FORMAT_JPEG) becomes {"SP_IMAGE_FORMAT_JPEG",
// SP_IMAGE_FORMAT_JPEG}. A misspelt constant does not compile.
#define NAMED(constant)                                                                                      \
    {                                                                                                        \
#constant, constant                                                                                  \
    }
// SP_ERRORS applies this to each of its entries. The two string literals join, so the name OK with
// the number 0 gives {"SP_ERROR_OK", 0}, and the text is dropped. The comma at the end separates
// the entries, as the list itself is expanded without any.
#define NAMED_ERROR(name, number, text) {"SP_ERROR_" #name, number},

// Each call builds new objects. The entry for SP_SEARCH_TYPE has a null pointer, so code that goes
// through the map has to check the value before using it; the key is there even so. A constant
// that is added to the library's header reaches pages only when it is also named here, except for
// errors, which come from the library's own list.
std::map<std::string, opera::shared_ptr<jspp::interface>> makeEnumerations()
{
    return {
        {"SP_ERROR", of({SP_ERRORS(NAMED_ERROR)})},
        {"SP_SIGNUP_PAGE", of({NAMED(SP_SIGNUP_PAGE_NONE), NAMED(SP_SIGNUP_PAGE_FACEBOOK_LOGIN),
                               NAMED(SP_SIGNUP_PAGE_ENTER_CREDENTIALS),
                               NAMED(SP_SIGNUP_PAGE_MERGING_ACCOUNTS), NAMED(SP_SIGNUP_PAGE_SPOTIFY_LOGIN),
                               NAMED(SP_SIGNUP_PAGE_POST_TO_OPENGRAPH_OPTION), NAMED(SP_SIGNUP_PAGE_DONE)})},
        {"SP_SIGNUP_FEATURE",
         of({NAMED(SP_SIGNUP_FEATURE_CONNECT_TO_FACEBOOK), NAMED(SP_SIGNUP_FEATURE_MERGE_ACCOUNT),
             NAMED(SP_SIGNUP_FEATURE_SHOW_LICENSES), NAMED(SP_SIGNUP_FEATURE_SHOW_POST_OG_OPTION)})},
        {"SP_SIGNUP_ACTION",
         of({NAMED(SP_SIGNUP_ACTION_CONNECT_TO_FACEBOOK),
             NAMED(SP_SIGNUP_ACTION_CONNECT_TO_FACEBOOK_COMPLETED),
             NAMED(SP_SIGNUP_ACTION_LOGIN_WITH_SPOTIFY), NAMED(SP_SIGNUP_ACTION_ACCEPT),
             NAMED(SP_SIGNUP_ACTION_CANCEL_FACEBOOK_CONNECT), NAMED(SP_SIGNUP_ACTION_MERGE_WITH_ACCOUNT),
             NAMED(SP_SIGNUP_ACTION_GO_BACK), NAMED(SP_SIGNUP_ACTION_CANCEL_SIGNUP),
             NAMED(SP_SIGNUP_ACTION_ACCEPT_LICENSES)})},
        {"SP_PLAYLIST_TYPE", of({NAMED(SP_PLAYLIST_TYPE_PLAYLIST), NAMED(SP_PLAYLIST_TYPE_START_FOLDER),
                                 NAMED(SP_PLAYLIST_TYPE_END_FOLDER), NAMED(SP_PLAYLIST_TYPE_PLACEHOLDER)})},
        {"SP_TRACK_AVAILABILITY",
         of({NAMED(SP_TRACK_AVAILABILITY_UNAVAILABLE), NAMED(SP_TRACK_AVAILABILITY_AVAILABLE),
             NAMED(SP_TRACK_AVAILABILITY_NOT_STREAMABLE), NAMED(SP_TRACK_AVAILABILITY_BANNED_BY_ARTIST)})},
        {"SP_ARTISTBROWSE_TYPE", of({NAMED(SP_ARTISTBROWSE_FULL), NAMED(SP_ARTISTBROWSE_NO_TRACKS),
                                     NAMED(SP_ARTISTBROWSE_NO_ALBUMS)})},
        {"SP_ALBUMTYPE", of({NAMED(SP_ALBUMTYPE_ALBUM), NAMED(SP_ALBUMTYPE_SINGLE),
                             NAMED(SP_ALBUMTYPE_COMPILATION), NAMED(SP_ALBUMTYPE_UNKNOWN)})},
        {"SP_IMAGE_FORMAT", of({NAMED(SP_IMAGE_FORMAT_UNKNOWN), NAMED(SP_IMAGE_FORMAT_JPEG)})},
        {"SP_RELATION_TYPE",
         of({NAMED(SP_RELATION_TYPE_UNKNOWN), NAMED(SP_RELATION_TYPE_NONE),
             NAMED(SP_RELATION_TYPE_UNIDIRECTIONAL), NAMED(SP_RELATION_TYPE_BIDIRECTIONAL)})},
        {"SP_TOPLIST_TYPE",
         of({NAMED(SP_TOPLIST_TYPE_ARTISTS), NAMED(SP_TOPLIST_TYPE_ALBUMS), NAMED(SP_TOPLIST_TYPE_TRACKS)})},
        {"SP_TOPLIST_REGION", of({NAMED(SP_TOPLIST_REGION_EVERYWHERE), NAMED(SP_TOPLIST_REGION_USER)})},
        {"SP_PLUGIN_ERROR",
         of({NAMED(SP_PLUGIN_ERROR_OK), NAMED(SP_PLUGIN_ERROR_GENERAL), NAMED(SP_PLUGIN_ERROR_NO_AUDIO)})},
        // Pages give a search's type as a plain number.
        {"SP_SEARCH_TYPE", nullptr},
    };
}

#include "session.h"

#include "catalogue/items.h"
#include "catalogue/methods.h"
#include "sessionconfig.h"

#include <filesystem>
#include <fstream>

namespace {

constexpr char settingsFolder[] = "/data/.persistent/apps/spotify";
constexpr char applicationKeyFile[] = "/opt/velmo/etc/music-application.key";
constexpr char certificatesFile[] = "/etc/pki/tls/certs/ca-bundle.crt";

constexpr const char *eventAttributes[] = {
    "onPlayTokenLost",
    "onLoggedIn",
    "onStreamingError",
    "onConnectionError",
    "onUserinfoUpdated",
    "onLoggedOut",
    "onLogMessage",
    "onMessageToUser",
    "onEndOfTrack",
    "onMetaDataUpdated",
    "onCredentialsBlobUpdated",
    "onShowTrialWelcome",
    nullptr,
};

/// It holds the remembered login.
void makeSettingsFolder()
{
    std::error_code ignored;
    std::filesystem::create_directories(settingsFolder, ignored);
    std::filesystem::permissions(settingsFolder, std::filesystem::perms::owner_all, ignored);
}

} // namespace

opera::Mutex Session::mutex;
Session *Session::instance = nullptr;

const Method<Session> Session::members[] = {
    {"relogin", "", answers<sp_session_relogin>},
    {"playerLoad", "-", runs<&Session::playerLoad>},
    {"friend", "n", runs<&Session::Friend>},
    {"numFriends", "", answers<sp_session_num_friends>},
    {"userCountry", "", answers<sp_session_user_country>},
    {"playerUnload", "", performs<sp_session_player_unload>},
    {"rememberedUser", "", runs<&Session::rememberedUser>},
    {"playerPrefetch", "-", runs<&Session::playerPrefetch>},
    {"playerSeek", "n", runs<&Session::playerSeek>},
    {"logout", "", runs<&Session::logout>},
    {"user", "", runs<&Session::user>},
    {"inboxCreate", "", creates<sp_session_inbox_create, sp_playlist_release>},
    {"setCacheSize", "n", performs<sp_session_set_cache_size>},
    {"forgetMe", "", answers<sp_session_forget_me>},
    {"publishedContainerForUserCreate", "s",
     creates<sp_session_publishedcontainer_for_user_create, sp_playlistcontainer_release>},
    {"starredForUserCreate", "s", creates<sp_session_starred_for_user_create, sp_playlist_release>},
    {"connectionstate", "", answers<sp_session_connectionstate>},
    {"starredCreate", "", creates<sp_session_starred_create, sp_playlist_release>},
    {"login", "ssbs", runs<&Session::login>},
    {"playerPlay", "b", runs<&Session::playerPlay>},
    {"Playlistcontainer", "", runs<&Session::Playlistcontainer>},
    {"signupGetUnacceptedLicenses", "", runs<&Session::signupGetUnacceptedLicenses>},
    {"signupPerformAction", "", runs<&Session::signupPerformAction>},
};

Session::Session(opera::shared_ptr<SpotifyPlugin> plugin) : spotify_plugin(std::move(plugin))
{
    _function(
        "create", [this](jspp::function_context &call) { create(call); }, "");
    for (const Method<Session> &row : members) {
        const auto onceCreated = [this, &row](jspp::function_context &call) {
            if (!getSession())
                throw std::runtime_error("Spotify is not initialized");
            row.run(*this, call);
        };
        _function(row.name, onceCreated, row.signature);
    }
    _event_attributes(eventAttributes);
    const opera::MutexScopedLock lock(mutex);
    instance = this;
}

void Session::detach()
{
    const opera::MutexScopedLock lock(mutex);
    if (instance == this)
        instance = nullptr;
}

void Session::create(jspp::function_context &call)
{
    if (getSession())
        return;
    const auto chosen = call.interface<SessionConfig>(0);
    makeSettingsFolder();
    std::ifstream keyFile(applicationKeyFile, std::ios::binary);
    const std::string key(std::istreambuf_iterator<char>(keyFile), {});
    static const sp_session_callbacks trampolines = callbacks();

    sp_session_config config = {};
    config.api_version = SPOTIFY_API_VERSION;
    config.cache_location = "";
    config.settings_location = settingsFolder;
    config.application_key = key.data();
    config.application_key_size = key.size();
    config.user_agent = chosen->userAgent.c_str();
    config.callbacks = &trampolines;
    config.compress_playlists = chosen->compressPlaylists;
    config.dont_save_metadata_for_playlists = chosen->dontSaveMetadataForPlaylists;
    config.initially_unload_playlists = chosen->initiallyUnloadPlaylists;
    config.proxy = chosen->proxy.c_str();
    config.proxy_username = chosen->proxyUsername.c_str();
    config.proxy_password = chosen->proxyPassword.c_str();
    config.ca_certs_filename = certificatesFile;

    sp_session *session = nullptr;
    if (sp_session_create(&config, &session) != SP_ERROR_OK)
        throw std::runtime_error("Failed to initialize libspotify");
    trace("Session::create", "Initializing Spotify session: OK");
    lib_wrapper = std::make_shared<LibWrapper>(session);
    Factory::getInstance()->setLibWrapper(lib_wrapper);
    audio_player = AudioIntegration::createAudioPlayer();
    call.return_interface(shared_from_this());
}

void Session::login(jspp::function_context &call)
{
    const std::string name = call.string(0), password = call.string(1);
    const bool remember = call.boolean(2);
    const std::string blob = call.string(3);
    call.return_number(sp_session_login(getSession(), name.c_str(), password.c_str(), remember,
                                        blob.empty() ? nullptr : blob.c_str()));
}

void Session::logout(jspp::function_context &)
{
    trace("Session::logout", "logging out");
    Factory::getInstance()->clearObjects();
    sp_session_logout(getSession());
}

void Session::rememberedUser(jspp::function_context &call)
{
    char name[50] = {};
    if (sp_session_remembered_user(getSession(), name, sizeof name) >= 0 && name[0])
        call.return_string(name);
    else
        call.return_null();
}

// These two pass the factory by, so that their users outlast a logout.
void Session::user(jspp::function_context &call)
{
    call.return_interface(std::make_shared<User>(required(sp_session_user(getSession())), lib_wrapper));
}

void Session::Friend(jspp::function_context &call)
{
    call.return_interface(
        std::make_shared<User>(required(sp_session_friend(getSession(), call.integer(0))), lib_wrapper));
}

void Session::Playlistcontainer(jspp::function_context &call)
{
    trace("Session::Playlistcontainer", "Retrieving playlistcontainer");
    call.return_interface(Factory::getInstance()->create(sp_session_playlistcontainer(getSession())));
}

void Session::signupGetUnacceptedLicenses(jspp::function_context &call)
{
    std::vector<const char *> ids(
        std::max(sp_session_signup_get_unaccepted_licenses(getSession(), nullptr, 0), 0), "");
    sp_session_signup_get_unaccepted_licenses(getSession(), ids.data(), int(ids.size()));
    license_ids.assign(ids.begin(), ids.end());
    call.return_number(ids.size());
}

void Session::signupPerformAction(jspp::function_context &call)
{
    const auto action = sp_signup_action(call.integer(0));
    const bool flag = call.boolean(1);
    const std::string name = call.string(2), password = call.string(3);
    if (action < 0 || action > SP_SIGNUP_ACTION_ACCEPT_LICENSES)
        return call.return_number(SP_ERROR_INVALID_INDATA);

    std::vector<const char *> ids;
    for (const std::string &id : license_ids)
        ids.push_back(id.c_str());
    const sp_signup_licenses licenses = {ids.data(), int(ids.size())};
    const sp_signup_account account = {name.c_str(), password.c_str()};
    const void *const dataOfAction[] = {&flag,    &flag,   &flag,   &flag,    nullptr,
                                        &account, nullptr, nullptr, &licenses};
    call.return_number(sp_session_signup_perform_action(getSession(), action, dataOfAction[action]));
}

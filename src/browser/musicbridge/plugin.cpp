// The music plug-in: gives the pages that may use it the global object "Spotify".

#include "jspp/hooks.h"
#include "origins.h"
#include "spotify.h"

#include <fstream>

namespace {

constexpr char allowed_origins[] = "/opt/velmo/etc/music-origins";
constexpr unsigned sessionPollMs = 250;

/// All documents share it, and so its session.
const auto g_spotify_instance_Spotify = std::make_shared<Spotify>();

void js_getter(const std::string &name, jspp::result_context &result)
{
    if (name == "Spotify")
        result.return_interface(g_spotify_instance_Spotify, true);
}

bool js_access_check(const std::string &protocol, const std::string &host, int port)
{
    std::ifstream list(allowed_origins);
    return listsOrigin(list, protocol, host, port);
}

int document_interval(const jsplugin_obj *)
{
    g_spotify_instance_Spotify->nativeProcessing();
    return JSP_POLL_AGAIN;
}

void js_init_global_context(jsplugin_obj *root)
{
    jspp_add_poll_function(root, sessionPollMs, document_interval);
}

void js_all_unloaded()
{
    g_spotify_instance_Spotify->pause();
}

void js_load_plugin(JSPP_functions &functions)
{
    printf("\n\t====== libmusicbridge plugin loaded ======\n\n");
    functions.init_global_context = js_init_global_context;
    functions.all_unloaded = js_all_unloaded;
    functions.global_getter = js_getter;
    functions.access_check = js_access_check;
    functions.global_names.push_back("Spotify");
}

} // namespace

int jsplugin_capabilities(jsplugin_capability_table **capabilities, jsplugin_engine_callbacks *callbacks)
{
    JSPP_functions functions;
    js_load_plugin(functions);
    *capabilities = jspp_capabilities(functions, callbacks);
    return 0;
}

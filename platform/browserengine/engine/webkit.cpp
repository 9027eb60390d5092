/*
 * Brings WebKit up once for the whole engine, then hands each window its own context and content
 * manager. The environment comes first, since child processes inherit it, then the display
 * backend, the network process's memory limit, and last the object that holds the shared settings
 * and storage. Contexts share one data manager and so one set of stored data. What web processes
 * must know travels two ways: through environment variables, alike for all, and through the
 * extension's start data, which differs by window.
 */
#include "engine/webkit.h"

#include "base/files.h"
#include "bridge/bridge.h"
#include "webprocess/confinement.h"

#include <wpe/fdo.h>
#include <wpe/unstable/fdo-shm.h>

#include <linux/landlock.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <filesystem>

namespace velmo::web {

namespace {

// Boolean properties of WebKitSettings by their GObject names, which the constructor applies in
// one loop. A misspelt name still compiles; GLib only warns about it at run time and the setting
// keeps its default.
constexpr struct {
    const char *name;
    bool on;
} switches[] = {
    {"enable-spatial-navigation", true},
    {"enable-tabs-to-links", true},
    // Local apps need it for fetch() and modules; the extension keeps them to their folder.
    {"allow-file-access-from-file-urls", true},
    // Media elements are the video backend's.
    {"enable-media", false},
    {"enable-mediasource", false},
    {"enable-media-stream", false},
    {"enable-media-capabilities", false},
    {"enable-webaudio", false},
    // A page that has been left holds no plug-in's objects and no decoder.
    {"enable-page-cache", false},
    {"enable-resizable-text-areas", false},
};

// Has to run before anything starts a child process, because a child gets a copy of the
// environment as it is at that moment. The fallback folder serves these variables alone: Storage
// gets the profile's own folder, even when that is empty.
void prepareEnvironment(const Profile &profile, const std::vector<std::string> &fontFiles)
{
    // Some storage and the shader cache go by these alone.
    const std::string home =
        profile.homeFolder().empty() ? std::string(g_get_tmp_dir()) + "/browserengine" : profile.homeFolder();
    const std::string shaders = home + "/cache/shaders";
    g_mkdir_with_parents(shaders.c_str(), 0700);
    // A network process that was ended leaves its own behind.
    const std::string temporaryFiles = home + temporaryFolder;
    // With an error code, remove_all reports a failure there instead of throwing, so a folder that
    // can't be removed doesn't stop the start.
    std::error_code error;
    std::filesystem::remove_all(temporaryFiles, error);
    g_mkdir_with_parents(temporaryFiles.c_str(), 0700);
    g_setenv("XDG_DATA_HOME", (home + "/data").c_str(), true);
    g_setenv("XDG_CACHE_HOME", (home + "/cache").c_str(), true);
    g_setenv(shadersVariable, shaders.c_str(), true);
    g_setenv("MESA_SHADER_CACHE_MAX_SIZE", "16M", true);
    // The box has no desktop whose settings, files or accessibility bus could be asked.
    g_setenv("GSETTINGS_BACKEND", "memory", true);
    g_setenv("WEBKIT_A11Y_BUS_ADDRESS", "", true);
    g_setenv("GIO_USE_VFS", "local", true);

    // One path to a line, the data folder first: with two fonts, "<data folder>\n/a.ttf\n/b.ttf".
    std::string readable = WebKit::dataFolder();
    for (const std::string &font : fontFiles)
        readable += '\n' + font;
    g_setenv(readablePathsVariable, readable.c_str(), true);
    g_setenv(storageVariable, home.c_str(), true);
    // A fresh random name at each start keeps two running engines from meeting under the same one.
    g_setenv(lenderVariable, ("browserengine-files-" + takeText(g_uuid_string_random())).c_str(), true);
    // The loader reads this when a program starts, so it affects the children and not this
    // process.
    g_setenv("LD_PRELOAD", (WebKit::dataFolder() + "/preload/libwebconfinement.so").c_str(), true);
}

/// Well before the limit, at which the bridge ends a process, WebKit drops its caches.
Owned<WebKitMemoryPressureSettings, webkit_memory_pressure_settings_free> memoryLimit()
{
    Owned<WebKitMemoryPressureSettings, webkit_memory_pressure_settings_free> memory(
        webkit_memory_pressure_settings_new());
    // In megabytes. Only the limit is set; the fractions of it at which WebKit reacts stay at
    // their defaults.
    webkit_memory_pressure_settings_set_memory_limit(memory.get(), Bridge::memoryLimitMb);
    return memory;
}

} // namespace

std::unique_ptr<WebKit> WebKit::start(const Profile &profile, const GOGI_FontFamilies &families,
                                      std::vector<std::string> fontFiles)
{
    prepareEnvironment(profile, fontFiles);
    // With this flag the call makes no ruleset and answers the version that the kernel supports,
    // or a negative number. Its absence is logged, and the start goes on.
    if (syscall(SYS_landlock_create_ruleset, nullptr, 0, LANDLOCK_CREATE_RULESET_VERSION) < 0)
        logLine("This kernel has no Landlock, so pages are not confined");
    // The second call needs the library that the first one loads; the || keeps it from running
    // when that fails.
    if (!wpe_loader_init("libWPEBackend-fdo-1.0.so.1") || !wpe_fdo_initialize_shm()) {
        logLine("WebKit's display backend doesn't start");
        return nullptr;
    }
    // Goes to the network process, and has to be set before the first data manager exists, which
    // the constructor below makes through Storage.
    webkit_website_data_manager_set_memory_pressure_settings(memoryLimit().get());
    return std::unique_ptr<WebKit>(new WebKit(profile, families, std::move(fontFiles)));
}

std::string WebKit::dataFolder()
{
    return libraryFolder() + "/browserengine";
}

WebKit::WebKit(const Profile &profile, const GOGI_FontFamilies &families, std::vector<std::string> fontFiles)
    : m_language(profile.language()),
      m_fontFiles(std::move(fontFiles)),
      m_storage(profile.homeFolder()),
      m_settings(webkit_settings_new())
{
    for (const auto &[name, on] : switches)
        g_object_set(m_settings.get(), name, gboolean(on), nullptr);
    const std::pair<const char *, const char *> fonts[] = {
        {"default-font-family", families.sansSerif},    {"serif-font-family", families.serif},
        {"sans-serif-font-family", families.sansSerif}, {"cursive-font-family", families.cursive},
        {"fantasy-font-family", families.fantasy},      {"monospace-font-family", families.monospace},
        {"pictograph-font-family", families.fallback},
    };
    // A family that the host left null keeps WebKit's default.
    for (const auto &[name, family] : fonts) {
        if (family)
            g_object_set(m_settings.get(), name, family, nullptr);
    }
}

Owned<WebKitWebContext> WebKit::makeContext(const std::string &socketName, int window) const
{
    // Both properties can be given only at construction, hence g_object_new.
    Owned<WebKitWebContext> context(
        WEBKIT_WEB_CONTEXT(g_object_new(WEBKIT_TYPE_WEB_CONTEXT, "website-data-manager", m_storage.manager(),
                                        "memory-pressure-settings", memoryLimit().get(), nullptr)));
    webkit_web_context_set_web_extensions_directory(context.get(), dataFolder().c_str());
    // The larger model keeps spare web processes.
    webkit_web_context_set_cache_model(context.get(), WEBKIT_CACHE_MODEL_DOCUMENT_BROWSER);
    const char *const languages[] = {m_language.c_str(), nullptr};
    webkit_web_context_set_preferred_languages(context.get(), languages);

    std::vector<const char *> fonts;
    for (const std::string &font : m_fontFiles)
        fonts.push_back(font.c_str());
    // "^as" reads up to a null, so this entry must stay last; without fonts the array is simply
    // empty.
    fonts.push_back(nullptr);
    // The extension has to unpack the same types in the same order: socket name, window as an
    // unsigned number, user agent, fonts. The agent is fixed here, so later changes to it miss
    // this context. The context takes over the floating variant.
    webkit_web_context_set_web_extensions_initialization_user_data(
        context.get(),
        g_variant_new("(sus^as)", socketName.c_str(), window, userAgent().c_str(), fonts.data()));
    return context;
}

Owned<WebKitUserContentManager> WebKit::makeContent()
{
    Owned<WebKitUserContentManager> content(webkit_user_content_manager_new());
    // The two nulls are the lists of allowed and blocked addresses: without them the sheet applies
    // to every page. At user level, a page's own rules win over it unless a rule is marked
    // !important.
    const Owned<WebKitUserStyleSheet, webkit_user_style_sheet_unref> style(webkit_user_style_sheet_new(
        readFile(dataFolder() + "/page.css").c_str(), WEBKIT_USER_CONTENT_INJECT_ALL_FRAMES,
        WEBKIT_USER_STYLE_LEVEL_USER, nullptr, nullptr));
    webkit_user_content_manager_add_style_sheet(content.get(), style.get());
    // Without any script a page would get no window object, and so none of the engine's scripts either.
    const Owned<WebKitUserScript, webkit_user_script_unref> script(
        webkit_user_script_new(";", WEBKIT_USER_CONTENT_INJECT_ALL_FRAMES,
                               WEBKIT_USER_SCRIPT_INJECT_AT_DOCUMENT_START, nullptr, nullptr));
    webkit_user_content_manager_add_script(content.get(), script.get());
    return content;
}

std::string WebKit::userAgent() const
{
    std::string agent = webkit_settings_get_user_agent(m_settings.get());
    // Inserts before the first closing bracket: "A (B) C" with the extension "; D" becomes "A (B;
    // D) C", and the suffix follows the end. Without a bracket, find answers npos, which min turns
    // into the length, so the extension is appended.
    return agent.insert(std::min(agent.find(')'), agent.size()), m_extension) + m_suffix;
}

} // namespace velmo::web

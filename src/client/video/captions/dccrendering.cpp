// Where the caption player draws, and how the viewer wants it to look.

#include "dccplayer.h"

#include <basekit/logger.h>

#include <QHash>

namespace velmo {

namespace {

constexpr unsigned captionPlane = 1;
constexpr unsigned width = 1280;
constexpr unsigned height = 720;
// Bounds the wait in surfaceUpdate(), so a completion that never arrives delays a caption by two
// seconds instead of blocking the drawing for good.
constexpr int flipPatienceMs = 2000;

/// CEA-708's eight styles, with the pixel sizes of the small, the standard and the large pen.
constexpr struct {
    const char *file;
    // Indexed by pen size: 0 is small, 1 standard, 2 large, the same numbers that
    // setDCCProperties() imposes as an override.
    int pixelSizes[3];
} fonts[] = {
    {"cinecavB_type_03.ttf", {32, 37, 45}},   {"cinecavB_type_03.ttf", {32, 37, 45}},
    {"cinecavB_serif_02.ttf", {28, 31, 40}},  {"cinecavB_mono_03.ttf", {34, 39, 48}},
    {"cinecavB_sans_02.ttf", {28, 31, 40}},   {"cinecavB_casual_02.ttf", {30, 32, 41}},
    {"cinecavB_script_02.ttf", {25, 28, 34}}, {"cinecavB_sc_02.ttf", {28, 31, 41}},
};

// Must lie outside both -1, which stands for no override, and the real colors 0 to 63.
constexpr int invalidColor = 255;

int convertColor(const QString &name)
{
    // Two bits per channel, red highest: full red is 3 << 4 = 48, green 3 << 2 = 12, blue 3. The
    // others are sums, such as yellow 48 + 12 = 60.
    static const QHash<QString, int> colors{{"default", -1}, {"white", 63},   {"black", 0},
                                            {"red", 48},     {"green", 12},   {"blue", 3},
                                            {"yellow", 60},  {"magenta", 51}, {"cyan", 15}};
    return colors.value(name, invalidColor);
}

// Tells surfaceUpdate() that the surface handed over before is on display, so the next one may
// follow.
void flipDoneCallback(void *event, int)
{
    BKNI_SetEvent(static_cast<BKNI_EventHandle>(event));
}

NEXUS_SurfaceHandle createSurface()
{
    NEXUS_SurfaceCreateSettings settings;
    NEXUS_Surface_GetDefaultCreateSettings(&settings);
    settings.pixelFormat = NEXUS_PixelFormat_eA8_R8_G8_B8;
    settings.width = width;
    settings.height = height;
    const NEXUS_SurfaceHandle surface = NEXUS_Surface_Create(&settings);
    if (NEXUS_SurfaceMemory memory; surface && NEXUS_Surface_GetMemory(surface, &memory) == NEXUS_SUCCESS) {
        // Zero alpha makes the new surface fully transparent. The size goes by the pitch, as rows
        // may be longer than their pixels, and the flush brings the zeros from the CPU's cache to
        // memory.
        BKNI_Memset(memory.buffer, 0, size_t(memory.pitch) * height);
        NEXUS_Surface_Flush(surface);
    }
    return surface;
}

// Clears the handle before closing what it held, so an empty handle is skipped and a second call
// does nothing. That lets closeDCC() follow an initDCC() that stopped halfway.
template <typename Handle>
void release(Handle &handle, void (*close)(Handle))
{
    if (handle)
        close(std::exchange(handle, nullptr));
}

} // namespace

// Acquires everything in order of dependence: the window library needs the graphics, the font
// engine and both surfaces, and the fonts need the window library. A failing step returns at once
// and leaves the earlier handles in their members for closeDCC() to release.
bool DCCPlayer::initDCC()
{
    logDebug() << Q_FUNC_INFO;
    const auto fail = [](const char *step) {
        logError() << step << "failed";
        return false;
    };
    BKNI_CreateEvent(&m_flipEvent);
    // No flip is pending yet, so the event starts out set; otherwise the first surfaceUpdate()
    // would wait out its whole patience.
    BKNI_SetEvent(m_flipEvent);
    if (m_surfaceClient = NEXUS_SurfaceClient_Acquire(captionPlane); !m_surfaceClient)
        return fail("NEXUS_SurfaceClient_Acquire");
    NEXUS_SurfaceClientSettings clientSettings;
    NEXUS_SurfaceClient_GetSettings(m_surfaceClient, &clientSettings);
    clientSettings.displayed = {flipDoneCallback, m_flipEvent, 0};
    NEXUS_SurfaceClient_SetSettings(m_surfaceClient, &clientSettings);

    NEXUS_Graphics2DOpenSettings graphicsSettings;
    NEXUS_Graphics2D_GetDefaultOpenSettings(&graphicsSettings);
    if (m_graphics = NEXUS_Graphics2D_Open(0, &graphicsSettings); !m_graphics)
        return fail("NEXUS_Graphics2D_Open");
    bwin_engine_settings engineSettings;
    bwin_engine_settings_init(&engineSettings);
    if (m_bwinEngine = bwin_open_engine(&engineSettings); !m_bwinEngine)
        return fail("bwin_open_engine");
    m_surface1 = createSurface();
    m_surface2 = createSurface();
    if (!m_surface1 || !m_surface2)
        return fail("NEXUS_Surface_Create");
    if (BDCC_WINLIB_Open(&m_winlib, m_graphics, 0, m_bwinEngine, m_surface1, m_surface2, width, height,
                         updateCallback) != 0)
        return fail("BDCC_WINLIB_Open");
    // A font that doesn't load only causes a warning and doesn't fail the initialization.
    loadFonts();
    return openDCCEngine() || fail("open dcc library");
}

void DCCPlayer::closeDCC()
{
    const std::lock_guard lock(m_mutex);
    logDebug() << Q_FUNC_INFO;
    // The client first, since it sets the event.
    release(m_surfaceClient, NEXUS_SurfaceClient_Release);
    release(m_flipEvent, BKNI_DestroyEvent);
    // From here on, users go before what they use: the caption engine, then the window library
    // with its fonts, then the surfaces, font engine and graphics that the library was opened
    // with.
    closeDCCEngine();
    BDCC_WINLIB_UnloadFonts(m_winlib);
    release(m_winlib, BDCC_WINLIB_Close);
    release(m_surface1, NEXUS_Surface_Destroy);
    release(m_surface2, NEXUS_Surface_Destroy);
    release(m_bwinEngine, bwin_close_engine);
    release(m_graphics, NEXUS_Graphics2D_Close);
}

void DCCPlayer::loadFonts()
{
    // The position in the table is the style number given to the library, so reordering the rows
    // would change which font a style gets. Eight styles, three sizes and two slants make 48
    // loads, upright and italic from the same file.
    for (int style = 0; style < int(std::size(fonts)); ++style) {
        const QByteArray path = QByteArray("/usr/share/fonts/cc_fonts/") + fonts[style].file;
        for (int penSize = 0; penSize < 3; ++penSize) {
            for (const bool italic : {false, true}) {
                if (BDCC_WINLIB_LoadFont(m_winlib, path, fonts[style].pixelSizes[penSize], style, penSize,
                                         italic) != 0)
                    logWarning() << (italic ? "failed to load italics font" : "failed to load standard font")
                                 << path.constData();
            }
        }
    }
}

// Finds the player through s_player and passes the drawn surface on; without a player the update
// is dropped.
void DCCPlayer::updateCallback(NEXUS_Surface *surface, NEXUS_Rect *rect)
{
    if (!rect || !surface)
        logError() << "void updateCallback(NEXUS_Surface*, NEXUS_Rect*)"
                   << (rect ? "invalid update surface" : "invalid update rect");
    else if (s_player)
        s_player->surfaceUpdate(surface);
}

void DCCPlayer::surfaceUpdate(NEXUS_Surface *surface)
{
    // While captions are off the surface is dropped and the event left alone, so the first update
    // after switching on finds the flip state as it was.
    if (!m_enabled)
        return;
    if (BKNI_WaitForEvent(m_flipEvent, flipPatienceMs) == BERR_TIMEOUT)
        logError() << "oops, wait for flip completion timed out, try to keep going";
    // The reset has to come before the surface is handed over. Done afterwards, it could wipe out
    // the signal of a flip that completed quickly, and the next update would wait in vain until
    // the timeout.
    BKNI_ResetEvent(m_flipEvent);
    NEXUS_SurfaceClient_SetSurface(m_surfaceClient, surface);
}

void DCCPlayer::onEnbaleLiveTVCCChanged(bool enable)
{
    logDebug() << "enable" << enable;
    const std::lock_guard lock(m_mutex);
    m_enabled = enable;
    // Clears in both directions: switching off removes the caption still on display, and switching
    // on starts with an empty plane.
    NEXUS_SurfaceClient_Clear(m_surfaceClient);
}

void DCCPlayer::onTextSizeCCChanged(const QString &size)
{
    // The value 3 is no pen size but means no override, which is why setDCCProperties() tests for
    // less than 3.
    static const QHash<QString, int> sizes{{"default", 3}, {"small", 0}, {"large", 2}};
    logDebug() << "size" << size;
    if (!sizes.contains(size)) {
        logError() << "invalid text size";
        return;
    }
    const std::lock_guard lock(m_mutex);
    m_textSize = sizes[size];
    setDCCProperties();
}

void DCCPlayer::onTextColorCCChanged(const QString &textColor)
{
    setColor(m_textColor, textColor, "invalid text color");
}

void DCCPlayer::onBackgroundColorCCChanged(const QString &backgroundColor)
{
    setColor(m_backgroundColor, backgroundColor, "invalid background color");
}

// Checks the name before touching anything, so an unknown one leaves the previous color in force.
// The reference is to a member guarded by the mutex, hence it is written only under the lock,
// which also covers passing the settings on.
void DCCPlayer::setColor(int &color, const QString &name, const char *complaint)
{
    logDebug() << "color" << name;
    if (convertColor(name) == invalidColor) {
        logError() << complaint;
        return;
    }
    const std::lock_guard lock(m_mutex);
    color = convertColor(name);
    setDCCProperties();
}

// Builds the complete set of overrides from the members each time, so a choice put back to its
// default simply drops out of the mask. With large text, red letters and a default background, the
// mask has the pen size and foreground bits, with the values 2 and 48. The setters call it with
// the mutex held.
void DCCPlayer::setDCCProperties()
{
    uint32_t mask = 0;
    B_Dcc_OverRides overrides{};
    const auto impose = [&](uint32_t bit, uint32_t &word, int value) {
        mask |= bit;
        word = uint32_t(value);
    };
    if (m_textSize < 3)
        impose(B_DCC_OVERRIDE_PEN_SIZE, overrides.penSize, m_textSize);
    if (m_textColor != -1)
        impose(B_DCC_OVERRIDE_FOREGROUND, overrides.foregroundColor, m_textColor);
    if (m_backgroundColor != -1)
        impose(B_DCC_OVERRIDE_BACKGROUND, overrides.backgroundColor, m_backgroundColor);
    logDebug() << "set DCC properties. size" << m_textSize << "color"
               << qPrintable(QString::number(m_textColor, 16)) << "background color"
               << qPrintable(QString::number(m_backgroundColor, 16));
    B_Dcc_Override(m_dccEngine, mask, &overrides);
}

} // namespace velmo

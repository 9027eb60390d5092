#include "requests.h"

#include "display.h"
#include "displaymode.h"
#include "json.h"
#include "log.h"
#include "platform.h"
#include "remote.h"
#include "videoformats.h"
#include "videowindow.h"

#include <string_view>

namespace velmo {

namespace {

constexpr char UnparsableReply[] = R"({ "success": "false" })";

template <typename T>
struct Named {
    const char *name;
    T value;
};

constexpr Named<NEXUS_VideoOrientation> Orientations[] = {
    {"2d", NEXUS_VideoOrientation_e2D},
    {"lr", NEXUS_VideoOrientation_e3D_LeftRight},
    {"ou", NEXUS_VideoOrientation_e3D_OverUnder},
};

constexpr Named<NEXUS_Hdmi3DStructure> Structures[] = {
    {"full", NEXUS_Hdmi3DStructure_eSideBySideFull},
    {"lr", NEXUS_Hdmi3DStructure_eSideBySideHalf},
    {"ou", NEXUS_Hdmi3DStructure_eTopAndBottom},
};

constexpr Named<uint32_t> Keys[] = {
    {"Home", 0x800f040d},  {"Up", 0x800f041e},     {"Down", 0x800f041f},
    {"Right", 0x800f0421}, {"Left", 0x800f0420},   {"Back", 0x800f0423},
    {"Info", 0x800f040f},  {"Select", 0x800f0422}, {"PlayPause", 0x800f0416},
};

/// Null when no entry has this name.
template <typename Entry, size_t Size>
const Entry *findNamed(const Entry (&table)[Size], const char *name)
{
    for (const Entry &entry : table) {
        if (name && std::string_view(name) == entry.name)
            return &entry;
    }
    return nullptr;
}

const char *requiredString(const cJSON *request, const char *key)
{
    const char *text = cJSON_GetStringValue(member(request, key));
    if (!text)
        wqLog(LOG_ERR, "Can not find %s string in json", key);
    return text;
}

std::optional<bool> requiredBool(const cJSON *request, const char *key)
{
    if (const cJSON *value = member(request, key); cJSON_IsBool(value))
        return cJSON_IsTrue(value);
    wqLog(LOG_ERR, "Can not find %s boolean in json", key);
    return std::nullopt;
}

int intOrZero(const cJSON *request, const std::string &key)
{
    const cJSON *value = member(request, key.c_str());
    return cJSON_IsNumber(value) ? value->valueint : 0;
}

FrameRect readRect(const cJSON *request, const std::string &prefix)
{
    return {intOrZero(request, prefix + "_x"), intOrZero(request, prefix + "_y"),
            intOrZero(request, prefix + "_width"), intOrZero(request, prefix + "_height")};
}

bool readSink(NEXUS_HdmiOutputStatus &sink)
{
    const NEXUS_Error error = NEXUS_HdmiOutput_GetStatus(hdmiOutput(), &sink);
    if (error)
        wqLog(LOG_ERR, "NEXUS_HdmiOutput_GetStatus failed: %d", error);
    return !error;
}

bool getResolutions(const cJSON *, cJSON *reply)
{
    NEXUS_HdmiOutputStatus sink;
    if (!readSink(sink))
        return false;
    cJSON_AddTrueToObject(reply, "success");
    cJSON *names = cJSON_AddArrayToObject(reply, "resolutions");
    for (const VideoFormat &entry : VideoFormats) {
        if (sink.videoFormatSupported[entry.format])
            cJSON_AddItemToArray(names, cJSON_CreateString(entry.name));
    }
    wqLog(LOG_DEBUG, "Got %d resolutions", cJSON_GetArraySize(names));
    return true;
}

bool get3dModes(const cJSON *, cJSON *reply)
{
    NEXUS_HdmiOutputStatus sink;
    if (!readSink(sink))
        return false;
    const NEXUS_VideoFormat format = resolution;
    cJSON_AddTrueToObject(reply, "success");
    cJSON *names = cJSON_AddArrayToObject(reply, "modes");
    for (const auto &[name, structure] : Structures) {
        if (supports3d(sink, format, structure))
            cJSON_AddItemToArray(names, cJSON_CreateString(name));
    }
    wqLog(LOG_DEBUG, "Got %d 3D modes for %s.", cJSON_GetArraySize(names), getResolutionStr(format));
    return true;
}

bool getTelevision(const cJSON *, cJSON *reply)
{
    NEXUS_HdmiOutputStatus sink;
    if (!readSink(sink))
        return false;
    cJSON_AddBoolToObject(reply, "on", sink.connected && sink.rxPowered);
    return true;
}

bool getCurrentResolution(const cJSON *, cJSON *reply)
{
    cJSON_AddTrueToObject(reply, "success");
    cJSON_AddNumberToObject(reply, "resolution", getResolutionCode(resolution));
    return true;
}

bool getCurrent3dMode(const cJSON *, cJSON *reply)
{
    cJSON_AddStringToObject(reply, "mode", Orientations[orientation].name);
    return true;
}

bool changeResolution(const cJSON *request, cJSON *)
{
    const VideoFormat *entry = findNamed(VideoFormats, requiredString(request, "resolution"));
    return entry && setResolution(entry->format, NEXUS_VideoOrientation_e2D);
}

bool change3dMode(const cJSON *request, cJSON *)
{
    const auto *entry = findNamed(Orientations, requiredString(request, "mode"));
    return entry && setResolution(std::nullopt, entry->value);
}

bool changePowerSave(const cJSON *request, cJSON *)
{
    const std::optional<bool> enabled = requiredBool(request, "enabled");
    return enabled && setPowerSave(*enabled);
}

bool changeVideoPlacement(const cJSON *request, cJSON *)
{
    const std::optional<bool> visible = requiredBool(request, "visible");
    if (!visible)
        return false;
    if (!*visible)
        return hideVideoWindow();

    VideoPlacement placement = {1, 1, readRect(request, "rect"), readRect(request, "clip")};
    if (member(request, "fb_width") && member(request, "fb_height")) {
        const FrameRect frame = readRect(request, "fb");
        if (frame.width <= 0 || frame.height <= 0) {
            wqLog(LOG_ERR, "Invalid frame size %dx%d in json", frame.width, frame.height);
            return false;
        }
        const NEXUS_Rect display = getResolutionGeometry(resolution);
        placement.scaleX = float(display.width) / frame.width;
        placement.scaleY = float(display.height) / frame.height;
    }
    return placeVideoWindow(placement);
}

bool changeVideoSettings(const cJSON *request, cJSON *)
{
    return configureVideoWindow(cJSON_IsTrue(member(request, "stretch")),
                                cJSON_IsTrue(member(request, "deinterlace")));
}

bool pressKey(const cJSON *request, cJSON *)
{
    const char *name = requiredString(request, "key");
    const auto *key = findNamed(Keys, name);
    if (key)
        injectKey(key->value);
    else if (name)
        wqLog(LOG_ERR, "Unknown key string in json");
    return key;
}

/// The result becomes the reply's "success", as its last member unless the action has placed it.
using Action = bool (*)(const cJSON *request, cJSON *reply);

constexpr Named<Action> Actions[] = {
    {"get_resolutions", getResolutions},
    {"set_resolution", changeResolution},
    {"set_3d", change3dMode},
    {"get_3d_modes", get3dModes},
    {"get_current_3d_mode", getCurrent3dMode},
    {"get_current_resolution", getCurrentResolution},
    {"get_television", getTelevision},
    {"set_powersave", changePowerSave},
    {"set_frame_rate", [](const cJSON *, cJSON *) { return false; }},
    {"set_video_window_position_and_size", changeVideoPlacement},
    {"set_video_window_settings", changeVideoSettings},
    {"key_press", pressKey},
};

constexpr Named<Action> BrowserActions[] = {{"set_video_window", changeVideoPlacement}};

} // namespace

std::string processRequest(const char *text, Requester requester)
{
    wqLog(LOG_DEBUG, "processRequest");
    const Json request(cJSON_Parse(text));
    if (!cJSON_IsObject(request.get())) {
        wqLog(LOG_ERR, "parsing of request failed");
        return UnparsableReply;
    }
    const char *name = cJSON_GetStringValue(member(request.get(), "action"));
    if (!name) {
        wqLog(LOG_ERR, "parsing of request failed2");
        return UnparsableReply;
    }
    wqLog(LOG_DEBUG, "Got request: %s", name);

    const Json reply(cJSON_CreateObject());
    const auto *action =
        requester == Requester::Browser ? findNamed(BrowserActions, name) : findNamed(Actions, name);
    const bool success = action && action->value(request.get(), reply.get());
    if (!member(reply.get(), "success"))
        cJSON_AddBoolToObject(reply.get(), "success", success);

    char printed[8192] = "";
    cJSON_PrintPreallocated(reply.get(), printed, sizeof printed, false);
    wqLog(LOG_DEBUG, "Response is: %s", printed);
    return printed;
}

} // namespace velmo

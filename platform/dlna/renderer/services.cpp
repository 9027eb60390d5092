/*
 * Defines the renderer's services and the DIAL one as tables, with the functions that carry out
 * their actions on a MediaInterface and the present values of their variables. An action in a
 * table either has a function, which gets its in arguments by name and returns a Fault, or has
 * only out arguments, each tied to a variable by name. readVariables() files its values under the
 * same names, so renaming a variable means changing the table, the arguments, the lastChange list
 * and that map together. A Fault with code 0 means success.
 */
#include "services.h"

#include "core/didl.h"
#include "core/owners.h"

namespace velmo::bdlna {

namespace {

constexpr Fault transitionNotAvailable{701, "Transition not available"};
// The first in argument of every action of AVTransport and RenderingControl. ConnectionManager has
// none, as it counts connections instead.
constexpr Argument instance{"InstanceID", "A_ARG_TYPE_InstanceID"};

/// Both in the order of BDlna_MediaState.
const std::vector<const char *> stateNames{"NO_MEDIA_PRESENT", "STOPPED", "PLAYING", "PAUSED_PLAYBACK",
                                           "TRANSITIONING"};
// Indexed by the state, so both lists need exactly one entry for each of stateNames. State 2,
// PLAYING, gives "Pause,Stop,Seek".
constexpr const char *possibleActions[] = {"", "Play", "Pause,Stop,Seek", "Play,Stop,Seek", "Stop"};
// An image has no position or running time to act on, so Pause and Seek are not offered even while
// it is shown.
constexpr const char *actionsOfAnImage[] = {"", "Play", "Stop", "Stop", "Stop"};

// The MIME types announced when readVariables() gets no protocol info of its own. The order here
// is the order in the announced list.
constexpr const char *playableTypes[] = {
    "video/mp4",
    "video/mpeg",
    "video/mp2t",
    "video/vnd.dlna.mpeg-tts",
    "video/quicktime",
    "video/x-msvideo",
    "video/avi",
    "video/x-matroska",
    "video/x-mkv",
    "audio/mpeg",
    "audio/mp4",
    "audio/x-m4a",
    "audio/aac",
    "audio/flac",
    "audio/x-flac",
    "audio/wav",
    "audio/x-wav",
    "image/jpeg",
    "image/png",
    "image/gif",
    "application/vnd.apple.mpegurl",
    "application/x-mpegURL",
};

// Joins the types into the comma-separated form of SinkProtocolInfo, beginning
// "http-get:*:video/mp4:*,http-get:*:video/mpeg:*". The comma goes before an entry and is left out
// while the list is empty, so none trails at the end.
std::string defaultProtocolInfo()
{
    std::string list;
    for (const char *type : playableTypes)
        list += std::string(list.empty() ? "" : ",") + "http-get:*:" + type + ":*";
    return list;
}

// Hours without padding, then two digits each for minutes and seconds; a part of a second is cut
// off. 3725900 becomes 3725 seconds and so "1:02:05", and 0 becomes "0:00:00".
std::string timeText(std::uint32_t milliseconds)
{
    const unsigned seconds = milliseconds / 1000;
    return take(g_strdup_printf("%u:%02u:%02u", seconds / 3600, seconds / 60 % 60, seconds % 60));
}

// The handlers read their arguments with at(), which throws std::out_of_range for a missing name.
// Whoever calls one must therefore have filled in every in argument that its table entry declares
// and the handler reads.
Fault setUri(MediaInterface &interface, const Values &in)
{
    interface.setUri(in.at("CurrentURI"), in.at("CurrentURIMetaData"));
    return {};
}

// An empty speed passes as normal speed. Any other text than "1" is refused before the player is
// touched, even an equal number such as "1.0", because the comparison is by text.
Fault play(MediaInterface &interface, const Values &in)
{
    if (in.at("Speed") != "1" && !in.at("Speed").empty())
        return {717, "Play speed not supported"};
    return interface.play() ? Fault() : transitionNotAvailable;
}

Fault pause(MediaInterface &interface, const Values &)
{
    return interface.pause() ? Fault() : transitionNotAvailable;
}

// Unlike play and pause, this reports success in every state, so a repeated Stop is no fault.
Fault stop(MediaInterface &interface, const Values &)
{
    interface.stop();
    return {};
}

// Turns the target into whole seconds, checks it against the duration and only then moves the
// player. The faults differ by cause: 710 for an unknown unit, 711 for a target that can't be
// used, 701 when the player itself declines.
Fault seek(MediaInterface &interface, const Values &in)
{
    const std::string &unit = in.at("Unit");
    // Left empty, it leads to fault 711 below. TRACK_NR takes only "1", the sole track, and means
    // its beginning, so it becomes 0 seconds; "2" leaves it empty.
    std::optional<int> seconds;
    if (unit == "REL_TIME" || unit == "ABS_TIME")
        seconds = parseSeconds(in.at("Target"));
    else if (unit != "TRACK_NR")
        return {710, "Seek mode not supported"};
    else if (in.at("Target") == "1")
        seconds = 0;
    // In milliseconds, and 0 while no duration is known, in which case there is no upper bound to
    // check. The division drops the fraction: with 90500 the last allowed target is 90, and 91 is
    // refused.
    const std::uint32_t duration = interface.status().duration;
    if (!seconds || (duration > 0 && unsigned(*seconds) > duration / 1000))
        return {711, "Illegal seek target"};
    return interface.seek(*seconds) ? Fault() : transitionNotAvailable;
}

/// There is never more than one track.
Fault changeTrack(MediaInterface &, const Values &)
{
    // Next and Previous both end here, whatever the state, and leave the playback as it is.
    return {711, "Illegal seek target"};
}

// Nothing is reset, as there are no settings to restore; only the name is checked. Code 701 has
// another meaning here than in transitionNotAvailable, since these codes are defined by each
// service for itself.
Fault selectPreset(MediaInterface &, const Values &in)
{
    return in.at("PresetName") == "FactoryDefaults" ? Fault() : Fault{701, "Invalid Name"};
}

// LastChange is the only variable here with events of its own. Changes of the others reach
// subscribers inside it, and only for those in the lastChange list near the end; the positions are
// left out of that list, so a controller has to ask for them with GetPositionInfo.
Service avTransport()
{
    // The values are matched to the fields of Service by position, so a field added in the middle
    // of that struct shifts everything after it. The same holds for Variable, Argument and Action
    // within.
    return {
        "AVTransport",
        "urn:schemas-upnp-org:service:AVTransport:1",
        "urn:upnp-org:serviceId:AVTransport",
        {
            {"TransportState", "string", stateNames},
            {"TransportStatus", "string", {"OK", "ERROR_OCCURRED"}},
            {"TransportPlaySpeed", "string", {"1"}},
            {"CurrentPlayMode", "string", {"NORMAL"}},
            {"CurrentTransportActions"},
            {"PlaybackStorageMedium"},
            {"PossiblePlaybackStorageMedia"},
            {"RecordStorageMedium"},
            {"PossibleRecordStorageMedia"},
            {"RecordMediumWriteStatus"},
            {"CurrentRecordQualityMode"},
            {"PossibleRecordQualityModes"},
            {"NumberOfTracks", "ui4"},
            {"CurrentTrack", "ui4"},
            {"CurrentTrackDuration"},
            {"CurrentMediaDuration"},
            {"CurrentTrackMetaData"},
            {"CurrentTrackURI"},
            {"AVTransportURI"},
            {"AVTransportURIMetaData"},
            {"NextAVTransportURI"},
            {"NextAVTransportURIMetaData"},
            {"RelativeTimePosition"},
            {"AbsoluteTimePosition"},
            {"RelativeCounterPosition", "i4"},
            {"AbsoluteCounterPosition", "i4"},
            {"LastChange", "string", {}, true},
            {"A_ARG_TYPE_SeekMode", "string", {"REL_TIME", "ABS_TIME", "TRACK_NR"}},
            {"A_ARG_TYPE_SeekTarget"},
            {"A_ARG_TYPE_InstanceID", "ui4"},
        },
        {
            {"SetAVTransportURI",
             {instance, {"CurrentURI", "AVTransportURI"}, {"CurrentURIMetaData", "AVTransportURIMetaData"}},
             {},
             setUri},
            {"Play", {instance, {"Speed", "TransportPlaySpeed"}}, {}, play},
            {"Pause", {instance}, {}, pause},
            {"Stop", {instance}, {}, stop},
            {"Seek",
             {instance, {"Unit", "A_ARG_TYPE_SeekMode"}, {"Target", "A_ARG_TYPE_SeekTarget"}},
             {},
             seek},
            {"Next", {instance}, {}, changeTrack},
            {"Previous", {instance}, {}, changeTrack},
            {"GetTransportInfo",
             {instance},
             {{"CurrentTransportState", "TransportState"},
              {"CurrentTransportStatus", "TransportStatus"},
              {"CurrentSpeed", "TransportPlaySpeed"}}},
            {"GetPositionInfo",
             {instance},
             {{"Track", "CurrentTrack"},
              {"TrackDuration", "CurrentTrackDuration"},
              {"TrackMetaData", "CurrentTrackMetaData"},
              {"TrackURI", "CurrentTrackURI"},
              {"RelTime", "RelativeTimePosition"},
              {"AbsTime", "AbsoluteTimePosition"},
              {"RelCount", "RelativeCounterPosition"},
              {"AbsCount", "AbsoluteCounterPosition"}}},
            {"GetMediaInfo",
             {instance},
             {{"NrTracks", "NumberOfTracks"},
              {"MediaDuration", "CurrentMediaDuration"},
              {"CurrentURI", "AVTransportURI"},
              {"CurrentURIMetaData", "AVTransportURIMetaData"},
              {"NextURI", "NextAVTransportURI"},
              {"NextURIMetaData", "NextAVTransportURIMetaData"},
              {"PlayMedium", "PlaybackStorageMedium"},
              {"RecordMedium", "RecordStorageMedium"},
              {"WriteStatus", "RecordMediumWriteStatus"}}},
            {"GetDeviceCapabilities",
             {instance},
             {{"PlayMedia", "PossiblePlaybackStorageMedia"},
              {"RecMedia", "PossibleRecordStorageMedia"},
              {"RecQualityModes", "PossibleRecordQualityModes"}}},
            {"GetTransportSettings",
             {instance},
             {{"PlayMode", "CurrentPlayMode"}, {"RecQualityMode", "CurrentRecordQualityMode"}}},
            {"GetCurrentTransportActions", {instance}, {{"Actions", "CurrentTransportActions"}}},
        },
        {"TransportState", "TransportStatus", "CurrentTransportActions", "NumberOfTracks", "CurrentTrack",
         "CurrentTrackDuration", "CurrentMediaDuration", "CurrentTrackURI", "CurrentTrackMetaData",
         "AVTransportURI", "AVTransportURIMetaData"},
        "urn:schemas-upnp-org:metadata-1-0/AVT/",
        {718, "Invalid InstanceID"}};
}

// Every action here only tells, so none has a function. Its evented variables are sent under their
// own names rather than inside LastChange, which is why the list and the namespace near the end
// are empty.
Service connectionManager()
{
    return {"ConnectionManager",
            "urn:schemas-upnp-org:service:ConnectionManager:1",
            "urn:upnp-org:serviceId:ConnectionManager",
            {
                {"SourceProtocolInfo", "string", {}, true},
                {"SinkProtocolInfo", "string", {}, true},
                {"CurrentConnectionIDs", "string", {}, true},
                {"A_ARG_TYPE_ConnectionStatus"},
                {"A_ARG_TYPE_ConnectionManager"},
                {"A_ARG_TYPE_Direction", "string", {"Input", "Output"}},
                {"A_ARG_TYPE_ProtocolInfo"},
                {"A_ARG_TYPE_ConnectionID", "i4"},
                {"A_ARG_TYPE_AVTransportID", "i4"},
                {"A_ARG_TYPE_RcsID", "i4"},
            },
            {
                {"GetProtocolInfo", {}, {{"Source", "SourceProtocolInfo"}, {"Sink", "SinkProtocolInfo"}}},
                {"GetCurrentConnectionIDs", {}, {{"ConnectionIDs", "CurrentConnectionIDs"}}},
                {"GetCurrentConnectionInfo",
                 {{"ConnectionID", "A_ARG_TYPE_ConnectionID"}},
                 {{"RcsID", "A_ARG_TYPE_RcsID"},
                  {"AVTransportID", "A_ARG_TYPE_AVTransportID"},
                  {"ProtocolInfo", "A_ARG_TYPE_ProtocolInfo"},
                  {"PeerConnectionManager", "A_ARG_TYPE_ConnectionManager"},
                  {"PeerConnectionID", "A_ARG_TYPE_ConnectionID"},
                  {"Direction", "A_ARG_TYPE_Direction"},
                  {"Status", "A_ARG_TYPE_ConnectionStatus"}}},
            },
            {},
            "",
            {706, "Invalid connection reference"}};
}

/// The volume is the television's own: controllers can read it as full, and not set it.
Service renderingControl()
{
    // Shared by the two actions that ask for one channel. Master is the only value its variable
    // allows.
    constexpr Argument channel{"Channel", "A_ARG_TYPE_Channel"};
    return {"RenderingControl",
            "urn:schemas-upnp-org:service:RenderingControl:1",
            "urn:upnp-org:serviceId:RenderingControl",
            {
                {"PresetNameList"},
                {"Volume", "ui2"},
                {"Mute", "boolean"},
                {"LastChange", "string", {}, true},
                {"A_ARG_TYPE_Channel", "string", {"Master"}},
                {"A_ARG_TYPE_PresetName", "string", {"FactoryDefaults"}},
                {"A_ARG_TYPE_InstanceID", "ui4"},
            },
            {
                {"ListPresets", {instance}, {{"CurrentPresetNameList", "PresetNameList"}}},
                {"SelectPreset", {instance, {"PresetName", "A_ARG_TYPE_PresetName"}}, {}, selectPreset},
                {"GetVolume", {instance, channel}, {{"CurrentVolume", "Volume"}}},
                {"GetMute", {instance, channel}, {{"CurrentMute", "Mute"}}},
            },
            {"PresetNameList"},
            "urn:schemas-upnp-org:metadata-1-0/RCS/",
            {702, "Invalid InstanceID"}};
}

} // namespace

// The tables are built at the first call and live until the program ends, so references and
// pointers into them stay valid. C++ makes the first call run once even when threads meet there.
const std::vector<Service> &rendererServices()
{
    static const std::vector<Service> services{avTransport(), connectionManager(), renderingControl()};
    return services;
}

const Service &dialService()
{
    // UPnP lets a service go without actions but not without a state variable, hence the single
    // one, which nothing refers to.
    static const Service dial{"dial",
                              "urn:dial-multiscreen-org:service:dial:1",
                              "urn:dial-multiscreen-org:serviceId:dial",
                              {{"A_ARG_TYPE_Unused"}},
                              {}};
    return dial;
}

// One flat map serves all the services, so a variable name that two of them declare can have only
// one value. Nothing is cached: each call asks the player anew.
Values readVariables(MediaInterface &interface, const std::string &protocolInfo)
{
    // Fits only variables of type string. The counters are declared as i4 and need a number, so
    // they get the largest one that type holds.
    constexpr char missing[] = "NOT_IMPLEMENTED";
    constexpr char noCounter[] = "2147483647";
    // Both are read once and reused below, so that entries which belong together, such as
    // NumberOfTracks and CurrentTrackURI, come from the same reading.
    const MediaInterface::Transport transport = interface.transport();
    const BDlna_MediaStatus status = interface.status();
    // Whether a URI is set decides this, not the state, so the track count stays 1 while stopped.
    const bool hasMedia = !transport.uri.empty();
    // Entries in braces are evaluated in order. stateNames.at() comes first and throws for a state
    // out of range, before the plain arrays are indexed with the same number.
    // A_ARG_TYPE_ConnectionID is -1 although the one connection is 0, because the out argument
    // that reads it is PeerConnectionID, and there is no peer. An empty protocolInfo selects the
    // built-in list. Volume and Mute are constants that match a renderer without a way to set
    // them.
    return {
        {"TransportState", stateNames.at(transport.state)},
        {"TransportStatus", transport.hasFailed ? "ERROR_OCCURRED" : "OK"},
        {"TransportPlaySpeed", "1"},
        {"CurrentPlayMode", "NORMAL"},
        {"CurrentTransportActions",
         (transport.isImage ? actionsOfAnImage : possibleActions)[transport.state]},
        {"PlaybackStorageMedium", hasMedia ? "NETWORK" : "NONE"},
        {"PossiblePlaybackStorageMedia", "NETWORK"},
        {"RecordStorageMedium", missing},
        {"PossibleRecordStorageMedia", missing},
        {"RecordMediumWriteStatus", missing},
        {"CurrentRecordQualityMode", missing},
        {"PossibleRecordQualityModes", missing},
        {"NumberOfTracks", hasMedia ? "1" : "0"},
        {"CurrentTrack", hasMedia ? "1" : "0"},
        {"CurrentTrackDuration", timeText(status.duration)},
        {"CurrentMediaDuration", timeText(status.duration)},
        {"CurrentTrackMetaData", transport.metadata},
        {"CurrentTrackURI", transport.uri},
        {"AVTransportURI", transport.uri},
        {"AVTransportURIMetaData", transport.metadata},
        {"NextAVTransportURI", missing},
        {"NextAVTransportURIMetaData", missing},
        {"RelativeTimePosition", timeText(status.position)},
        {"AbsoluteTimePosition", timeText(status.position)},
        {"RelativeCounterPosition", noCounter},
        {"AbsoluteCounterPosition", noCounter},

        {"SinkProtocolInfo", protocolInfo.empty() ? defaultProtocolInfo() : protocolInfo},
        {"CurrentConnectionIDs", "0"},
        {"A_ARG_TYPE_RcsID", "0"},
        {"A_ARG_TYPE_AVTransportID", "0"},
        {"A_ARG_TYPE_ConnectionID", "-1"},
        {"A_ARG_TYPE_Direction", "Input"},
        {"A_ARG_TYPE_ConnectionStatus", "OK"},

        {"PresetNameList", "FactoryDefaults"},
        {"Volume", "100"},
        {"Mute", "0"},
    };
}

} // namespace velmo::bdlna

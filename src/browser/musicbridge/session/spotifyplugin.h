#pragma once

#include "jspp/eventdispatcher.h"

#include <musicservice/session.h>

/// Where pages follow the current track. One in a process.
class SpotifyPlugin : public jspp::event_dispatcher {
public:
    SpotifyPlugin()
    {
        static constexpr const char *attributes[] = {"onTrackProgress", "onError", "onLogMessage",
                                                     "onTrackComplete", nullptr};
        _event_attributes(attributes);
        _function(
            "version",
            [](jspp::function_context &call) { call.return_string(std::string("12.8/") + sp_build_id()); },
            "");
    }

    void triggerTrackProgress(double seconds) { dispatch_event("TrackProgress", seconds); }
    void triggerTrackCompleteEvent() { dispatch_event("TrackComplete"); }
};

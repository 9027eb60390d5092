#pragma once

#include <kvtree/json.h>

namespace velmo {

/// The way to `server`, which owns the display and the remote control's input: one JSON request and its
/// answer over UDP. Blocks the calling thread, so the GUI thread leaves it to others.
class NexusServer {
public:
    /// True when the answer is an object whose "success" is true; reply is filled whenever the answer
    /// parses. Fails at once when `server` doesn't run, and after some seconds when it doesn't answer.
    static bool requestFromServer(const json::Value &request, json::Value &reply);
};

} // namespace velmo

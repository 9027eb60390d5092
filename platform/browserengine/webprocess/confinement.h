#pragma once

/// The environment variables that name, a path on each line, what a web process may use beside the system's
/// libraries and fonts.

namespace velmo::web {

constexpr char readablePathsVariable[] = "BROWSERENGINE_READABLE";
constexpr char writablePathsVariable[] = "BROWSERENGINE_WRITABLE";

} // namespace velmo::web

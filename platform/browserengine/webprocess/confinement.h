#pragma once

/// The environment variables through which the host tells its children what they may use beside the system's
/// libraries.

namespace velmo::web {

/// A web process's scripts and fonts, a path on each line.
constexpr char readablePathsVariable[] = "BROWSERENGINE_READABLE";
/// The folder of a web process's shaders.
constexpr char shadersVariable[] = "MESA_SHADER_CACHE_DIR";
/// The folder in which the network process keeps what pages store.
constexpr char storageVariable[] = "BROWSERENGINE_STORAGE";
/// In that one, for a page's files on their way into a database.
constexpr char temporaryFolder[] = "/tmp";
/// The name of the FileLender's socket.
constexpr char lenderVariable[] = "BROWSERENGINE_LENDER";

} // namespace velmo::web

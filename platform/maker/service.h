#pragma once

#include <http/httpserver.h>

namespace velmo::maker {

/// Answers as the maker's hosts do: pings, the time and its zone, the catalogue of apps, the update check.
///
/// The zone is that of the environment variable PC_TIME_ZONE. To have an update offered, put any
/// file into /data/maker under the name of its version, such as "2.5.0.1.iso".
void answer(const HttpRequest &request, QTcpSocket *socket);

} // namespace velmo::maker

#pragma once

/// What the calls that ask a server need of the player's handles. For any thread but the kit's.

#include "server.h"

#include <future>

namespace velmo::bdlna {

bool isPlayer(BDlna_DmpHandle dmp);
/// Null for a stale handle.
std::shared_ptr<const Description> describe(BUPnPRemoteDevice *device);
std::future<Answer> ask(BUPnPRemoteDevice *device, const BUPnPAction &action);

} // namespace velmo::bdlna

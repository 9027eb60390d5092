#pragma once

/// What the calls that ask a server need of the player's handles. For any thread but the kit's.

#include "server.h"

namespace velmo::bdlna {

bool isPlayer(BDlna_DmpHandle dmp);
/// Null for a stale handle.
std::shared_ptr<const Description> describe(BUPnPRemoteDevice *device);
/// Waits for the answer.
Answer ask(BUPnPRemoteDevice *device, const BUPnPAction &action);

} // namespace velmo::bdlna

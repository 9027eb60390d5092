#pragma once

#include <libsoup/soup.h>

namespace velmo::bdlna {

/// Answers a call of an action whose body doesn't hold that action, before GUPnP does: it would never free
/// the body's tree, which can take thirty times the room of the text. On the kit's thread.
void refuseWithoutAction(SoupServerMessage *message);

} // namespace velmo::bdlna

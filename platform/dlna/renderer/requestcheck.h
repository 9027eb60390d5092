#pragma once

#include <libsoup/soup.h>

namespace velmo::bdlna {

/// Answers, before GUPnP does, a call with an endless tag, and one whose body doesn't hold the action called:
/// GUPnP would never free that body's tree, which can take thirty times the room of the text. On the kit's
/// thread.
void refuseHarmfulCall(SoupServerMessage *message);

} // namespace velmo::bdlna

#pragma once

/// What a peer's words may cost the box: whoever announces a media server is asked for its description. On
/// the kit's thread.

#include <libgssdp/gssdp.h>
#include <libsoup/soup.h>

namespace velmo::bdlna {

/// Drops the announcements that GSSDP can't bear. To be called before anything else listens to them.
void checkAnnouncements(GSSDPClient *client);

/// Hangs up on a peer whose answer to a call exceeds 8 MB, or to anything else 128 KB or 10 seconds.
void limitAnswers(SoupSession *session);
/// How much of a request's answer has come.
goffset receivedSize(SoupMessage *message);
/// Whether this request has ended since its answer was too long.
bool exceedsLimit(SoupMessage *message);

} // namespace velmo::bdlna

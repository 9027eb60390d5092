#pragma once

/// What peers may cost the box: anybody on the home network can reach its HTTP servers, and anybody who
/// announces a media server is asked for its description. On the kit's thread.

#include <libsoup/soup.h>

namespace velmo::bdlna {

/// A server takes 50 connections at a time, half of them from one address. Each carries one request, and ends
/// after a silent minute. A body above `maxBodySize` is answered with 413 and not kept.
void limitRequests(SoupServer *server, size_t maxBodySize);

/// Hangs up on a server whose answer exceeds 8 MB.
void limitAnswers(SoupSession *session);

} // namespace velmo::bdlna

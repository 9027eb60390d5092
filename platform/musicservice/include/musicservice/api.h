#pragma once

/// The music service's client library. This one reaches no service: it plays the catalogue that docs/music.md
/// describes.
///
/// All calls come from one thread, and every callback runs there, inside sp_session_process_events; only
/// music_delivery, end_of_track and streaming_error come on the playback thread. What a callback is given
/// lasts until it returns.
///
/// Handles are counted: what a `_create` answers is the caller's to release, everything else is borrowed.
/// Handles must not be null, and must be released before their session. An index out of range answers null,
/// 0 or false.

#include <musicservice/catalogue.h>
#include <musicservice/playlists.h>
#include <musicservice/session.h>

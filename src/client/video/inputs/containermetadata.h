#pragma once

/// What containers say besides their tracks. The bytes come from outside and may be anything.

#include <QString>
#include <QUrl>

namespace velmo {

/// The text of an ID3 text frame, whose first byte names the encoding; empty for an unknown one.
QString decodeId3Text(const QByteArray &frame);

/// Of the movies that the contents of a QuickTime 'rmra' box offer, the one with the highest data rate.
/// Empty when the box is malformed, or that movie is not on the web.
QUrl referencedMovie(const QByteArray &rmra);

} // namespace velmo

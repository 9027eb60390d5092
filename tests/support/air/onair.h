#pragma once

/// Puts stations of a test's own on the air of its box, in place of the default ones. `more` adds or replaces
/// keys of a stations file, which platform/air/include/air/station.h explains:
///
///     onair::broadcast({onair::station(533, {onair::channel("7.1", "WAAA"),
///                                            onair::channel("7.2", "NO MAP", onair::fault("pmt",
///                                            "silent"))}),
///                       onair::station(539, {onair::channel("9.1", "WBBB")}, onair::fault("vct", "crc"))});

#include <QJsonArray>
#include <QJsonObject>
#include <QStringList>

namespace velmo::test::onair {

/// It shows media.h's "mpeg2-ac3.ts", with sound in "eng" and "spa". A station's first channel is programme 1
/// with its PMT on PID 0x30, its picture on 0x31 and its sound on 0x34 and 0x35; the second is programme 2 on
/// 0x40 and so on.
QJsonObject channel(const QString &number, const QString &name, const QJsonObject &more = {});
/// In 8-VSB, unless `more` has {"modulation", "QAM"}.
QJsonObject station(double mhz, const QList<QJsonObject> &channels, const QJsonObject &more = {});
/// An entry of a channel's "shows".
QJsonObject show(const QString &title, double minutes, const QString &description = {},
                 const QString &rating = {});
/// As the `more` of a station (part "pat", "mgt", "vct", "stt", "eit", "ett") or of a channel ("pmt",
/// "video", "audio"). The kind is "silent", "cut" or "crc".
QJsonObject fault(const QString &part, const QString &kind);

/// Tuners notice it within half a second.
void broadcast(const QList<QJsonObject> &stations);
/// What "tvctl air" does with these words, such as "off 533"; answers what it prints.
QString command(const QString &words);

} // namespace velmo::test::onair

#pragma once

#include <QString>

/// File names are bytes, and those on other people's drives are not always UTF-8; left to itself, Qt hides
/// such files. With this codec each stray byte becomes a character of the private use area, and that
/// character the byte again, so every name survives the way through QString, QUrl and JSON.
namespace velmo::FileNameCodec {

/// Makes it Qt's local 8-bit encoding. Before other threads start.
void install();
/// For showing a name: its stray bytes read as Latin-1.
QString readable(QString name);

} // namespace velmo::FileNameCodec

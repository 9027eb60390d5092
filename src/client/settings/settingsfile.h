#pragma once

#include <kvtree/json.h>

#include <optional>

/// What all settings files share: one JSON object, for the owner's eyes only, never written in place.
namespace velmo::SettingsFile {

/// The file's object; else nothing, and a log line that calls the file by its title ("Local settings").
std::optional<json::Value> read(const QString &path, const QString &title);

/// On failure the file keeps its old content.
bool write(const QString &path, const json::Value &root);

/// The styled text with "***" in place of the values at these dotted keys.
QString maskedText(const json::Value &root, const QStringList &secretKeys);

} // namespace velmo::SettingsFile

#pragma once

#include <QDateTime>
#include <QMap>

/// The file in the apps folder that tells when each app last ran: a QMap as Qt 4.8's QDataStream writes it.
namespace velmo::RunInfo {

constexpr char fileName[] = "run_info";

/// By app id.
using Dates = QMap<QString, QDateTime>;

QByteArray encode(const Dates &dates);
/// Empty for bytes that are cut short.
Dates decode(const QByteArray &bytes);

} // namespace velmo::RunInfo

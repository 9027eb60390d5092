#pragma once

#include <QVariant>

namespace velmo {

/// The value with "***" for every text in it, since whatever a phone types or reads may be a password.
QVariant withoutTexts(const QVariant &value);

/// A request or response as a log line may show it: only its version, id, method and error message
/// keep their texts.
QString logText(QVariantMap message);

} // namespace velmo

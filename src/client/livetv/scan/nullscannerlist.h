#pragma once

#include <QVariant>

namespace velmo {

/// The channel records that a scan gives, without tuning, while the setting useNullscanner is on.
QVariantList nullScannerList();

} // namespace velmo

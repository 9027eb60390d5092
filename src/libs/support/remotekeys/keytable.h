#pragma once

#include <QtGlobal>

#include <optional>

namespace velmo {

/// The Qt::Key of a remote control's code; nothing for a code of no known remote.
std::optional<int> keyForCode(quint32 code);

} // namespace velmo

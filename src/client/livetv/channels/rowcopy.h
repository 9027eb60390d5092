#pragma once

#include <basekit/logger.h>

#include <QSharedPointer>

namespace velmo {

/// What the live-TV models hand to QML, which then owns it. Null when there are no rows.
template <typename Item>
Item *copyOfNearestRow(const QList<QSharedPointer<Item>> &rows, int index)
{
    if (rows.isEmpty()) {
        logWarning() << "returning NULL";
        return nullptr;
    }
    return new Item(*rows[qBound(0, index, rows.size() - 1)]);
}

} // namespace velmo

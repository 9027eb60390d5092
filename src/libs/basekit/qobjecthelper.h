#pragma once

#include <QStringList>
#include <QVariantMap>

namespace velmo {

/// An object's Qt properties as a map, and back.
class QObjectHelper {
public:
    static QVariantMap qobject2qvariant(const QObject *object, const QStringList &ignored = {"objectName"});

    /// Skips keys that name no property and values that don't convert to the property's type.
    static void qvariant2qobject(const QVariantMap &values, QObject *object);
};

} // namespace velmo

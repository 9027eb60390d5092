#include "qobjecthelper.h"

#include <QMetaProperty>

namespace velmo {

QVariantMap QObjectHelper::qobject2qvariant(const QObject *object, const QStringList &ignored)
{
    QVariantMap values;
    for (int index = 0; object && index < object->metaObject()->propertyCount(); ++index) {
        const QMetaProperty property = object->metaObject()->property(index);
        if (property.isReadable() && !ignored.contains(property.name()))
            values.insert(property.name(), property.read(object));
    }
    return values;
}

void QObjectHelper::qvariant2qobject(const QVariantMap &values, QObject *object)
{
    const QMetaObject *meta = object->metaObject();
    for (auto entry = values.cbegin(); entry != values.cend(); ++entry) {
        const QMetaProperty property = meta->property(meta->indexOfProperty(entry.key().toUtf8()));
        if (!property.isValid())
            continue;
        const int type = property.isEnumType() ? int(QMetaType::Int) : property.userType();
        QVariant value = entry.value();
        // A null date travels as the empty text, which Qt would not convert back.
        if (type == QMetaType::QDateTime && value == QVariant(QString("")))
            value = QVariant(QVariant::DateTime);
        if (type == QMetaType::QVariant || value.convert(type))
            property.write(object, value);
    }
}

} // namespace velmo

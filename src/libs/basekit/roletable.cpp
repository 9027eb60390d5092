#include "roletable.h"

namespace velmo {

RoleTable::RoleTable(const QMetaObject &itemClass, std::initializer_list<Role> roles)
{
    for (const Role &role : roles) {
        const int property = itemClass.indexOfProperty(role.property ? role.property : role.name);
        m_names.insert(role.number, role.name);
        m_properties.insert(role.number, itemClass.property(property));
    }
}

QVariant RoleTable::read(const QObject &item, int role) const
{
    const QMetaProperty property = m_properties.value(role);
    const QVariant value = property.read(&item);
    return property.isEnumType() ? value.toInt() : value;
}

} // namespace velmo

#pragma once

#include <QHash>
#include <QMetaProperty>

namespace velmo {

/// The list-model roles of a kind of item, each answered by one of the item's properties.
class RoleTable {
public:
    struct Role {
        int number;
        const char *name;
        /// Where the property is not named as the role. A role without a property has no value.
        const char *property = nullptr;
    };

    RoleTable(const QMetaObject &itemClass, std::initializer_list<Role> roles);

    const QHash<int, QByteArray> &names() const { return m_names; }
    /// Invalid for a role that is not in the table. An enum comes as an int, which scripts can compare.
    QVariant read(const QObject &item, int role) const;

private:
    QHash<int, QByteArray> m_names;
    QHash<int, QMetaProperty> m_properties;
};

} // namespace velmo

/*
 * Implements the JSON value as a shared pointer to a node, with conversions from and to QVariant.
 * Copying a handle or calling get() shares the node, while set() and append() store a deep clone,
 * so a tree never comes to contain itself through them. Readers don't check the type first where
 * they can rely on unused fields of a node being empty. Text for numbers and whole trees comes
 * from the writers.
 */
#include <kvtree/json.h>

#include <QDateTime>
#include <QMap>

#include <cmath>
#include <limits>
#include <vector>

namespace velmo::json {

// Only the field that fits the type is filled: elements for an array, members for an object,
// scalar for the rest, and none for null. get(), size(), remove() and the comparison depend on the
// others staying empty.
struct Value::Node {
    ValueType type = nullValue;
    QVariant scalar;
    std::vector<Value> elements;
    QMap<QString, Value> members;
};

namespace {

template <typename Map>
Value fromMap(const Map &map)
{
    QMap<QString, Value> members;
    for (auto member = map.begin(); member != map.end(); ++member)
        members.insert(member.key(), Value(member.value()));
    return Value::object(std::move(members));
}

Value fromList(const QVariantList &list)
{
    return Value::array({list.begin(), list.end()});
}

// Lists and maps come back here for each entry through the constructor from QVariant, so nesting
// is followed to any depth.
Value fromVariant(const QVariant &variant)
{
    switch (variant.userType()) {
    case QMetaType::UnknownType:
    case QMetaType::Nullptr:
        return {};
    case QMetaType::Bool:
        return variant.toBool();
    case QMetaType::Short:
    case QMetaType::Int:
    case QMetaType::Long:
    case QMetaType::LongLong:
        return variant.toLongLong();
    case QMetaType::UChar:
    case QMetaType::UShort:
    case QMetaType::UInt:
    case QMetaType::ULong:
    case QMetaType::ULongLong:
        return variant.toULongLong();
    case QMetaType::Float:
        // Only the digits that a float has, so that 0.1f does not become 0.10000000149.
        return QString::number(variant.toDouble(), 'g', 7).toDouble();
    case QMetaType::Double:
        return variant.toDouble();
    case QMetaType::QDateTime:
        return variant.toDateTime().toUTC().toString(Qt::ISODateWithMs);
    case QMetaType::QVariantMap:
        return fromMap(variant.toMap());
    case QMetaType::QVariantHash:
        return fromMap(variant.toHash());
    case QMetaType::QVariantList:
    case QMetaType::QStringList:
        return fromList(variant.toList());
    }
    // Enum types get their numbers at run time and can't be cases above. Without this they would
    // fall through to the text.
    if (QMetaType::typeFlags(variant.userType()) & QMetaType::IsEnumeration)
        return variant.toLongLong();
    return variant.toString();
}

// Compares before casting, since casting a number out of range is undefined. As int, 3000000000
// gives 2147483647 and -2.7 gives -2; as unsigned, -5 gives 0. Null, arrays and objects have an
// invalid scalar, which reads as 0.
template <typename Whole>
Whole clamped(ValueType type, const QVariant &scalar)
{
    if (type == stringValue)
        return 0;
    // A long double holds every 64-bit number exactly.
    const long double number = type == intValue    ? static_cast<long double>(scalar.toLongLong())
                               : type == uintValue ? static_cast<long double>(scalar.toULongLong())
                                                   : scalar.toDouble();
    using Limits = std::numeric_limits<Whole>;
    return number <= Limits::min() ? Limits::min() : number >= Limits::max() ? Limits::max() : Whole(number);
}

} // namespace

Value::Value(std::shared_ptr<Node> node) : m_node(std::move(node)) {}

Value::Value(ValueType type) : m_node(std::make_shared<Node>())
{
    m_node->type = type;
}

// Without this overload a literal would turn into a bool, as C++ prefers that conversion of a
// pointer to one through QString.
Value::Value(const char *text) : Value(QString::fromUtf8(text)) {}

Value::Value(const QString &text) : Value(stringValue)
{
    m_node->scalar = text;
}

Value::Value(int number) : Value(qint64(number)) {}

Value::Value(unsigned number) : Value(quint64(number)) {}

// The sign alone picks the type, so 5 is a uintValue whether it came as int, unsigned or parsed
// text. The comparison needs this, because it also compares types.
Value::Value(qint64 number) : Value(number < 0 ? intValue : uintValue)
{
    m_node->scalar = number < 0 ? QVariant(number) : QVariant(quint64(number));
}

Value::Value(quint64 number) : Value(uintValue)
{
    m_node->scalar = number;
}

// JSON has no infinity or NaN, so these become null. The type is already set when the body asks
// for it.
Value::Value(double number) : Value(std::isfinite(number) ? realValue : nullValue)
{
    if (!isNull())
        m_node->scalar = number;
}

Value::Value(bool flag) : Value(booleanValue)
{
    m_node->scalar = flag;
}

Value::Value(const QVariant &variant) : Value(fromVariant(variant)) {}

Value Value::array(std::vector<Value> elements)
{
    Value array(arrayValue);
    array.m_node->elements = std::move(elements);
    return array;
}

Value Value::object(QMap<QString, Value> members)
{
    Value object(objectValue);
    object.m_node->members = std::move(members);
    return object;
}

ValueType Value::type() const
{
    return m_node->type;
}

Value Value::get(const char *key) const
{
    return get(QString::fromUtf8(key));
}

Value Value::get(const QString &key) const
{
    // A missing key gives a fresh null that is not part of the tree, so set() on that result
    // changes nothing here.
    const auto member = m_node->members.constFind(key);
    return member == m_node->members.constEnd() ? Value() : *member;
}

Value Value::get(unsigned index) const
{
    // A negative index arrives from get(int) as a huge unsigned number, -1 as 4294967295, and so
    // reads as null.
    return index < m_node->elements.size() ? m_node->elements[index] : Value();
}

unsigned Value::size() const
{
    return isArray() ? m_node->elements.size() : m_node->members.size();
}

bool Value::isMember(const QString &key) const
{
    return m_node->members.contains(key);
}

QStringList Value::memberNames() const
{
    return m_node->members.keys();
}

void Value::set(const QString &key, const Value &value)
{
    // Must come before the change of type and the insertion. Storing the handle itself could make
    // a node own itself and never be freed; with the clone, a null value set into itself under "a"
    // becomes {"a":null}.
    const Value copy = value.clone();
    if (isNull())
        m_node->type = objectValue;
    if (isObject())
        m_node->members.insert(key, copy);
}

void Value::append(const Value &value)
{
    // Cloned first for the same reason: appending [1] to itself gives [1,[1]].
    const Value copy = value.clone();
    if (isNull())
        m_node->type = arrayValue;
    if (isArray())
        m_node->elements.push_back(copy);
}

void Value::remove(const QString &key)
{
    m_node->members.remove(key);
}

Value Value::clone() const
{
    // Copies only this node; its children are still handles on the old nodes until the loops
    // replace each with a clone.
    auto copy = std::make_shared<Node>(*m_node);
    for (Value &element : copy->elements)
        element = element.clone();
    for (Value &member : copy->members)
        member = member.clone();
    return Value(std::move(copy));
}

QString Value::asQString() const
{
    return isNumeric() || isBool() ? FastWriter().write(*this) : m_node->scalar.toString();
}

int Value::asInt() const
{
    return clamped<int>(type(), m_node->scalar);
}

unsigned Value::asUInt() const
{
    return clamped<unsigned>(type(), m_node->scalar);
}

qint64 Value::asInt64() const
{
    return clamped<qint64>(type(), m_node->scalar);
}

quint64 Value::asUInt64() const
{
    return clamped<quint64>(type(), m_node->scalar);
}

double Value::asDouble() const
{
    // QVariant would read the text "12" as 12, so strings are ruled out first.
    return isString() ? 0 : m_node->scalar.toDouble();
}

bool Value::asBool() const
{
    // 0.5 is true, and any string is false, even "true".
    return asDouble() != 0;
}

QVariant Value::toQVariant() const
{
    if (isArray()) {
        QVariantList list;
        for (const Value &element : m_node->elements)
            list.append(element.toQVariant());
        return list;
    }
    if (isObject()) {
        QVariantMap map;
        for (auto member = m_node->members.cbegin(); member != m_node->members.cend(); ++member)
            map.insert(member.key(), member->toQVariant());
        return map;
    }
    return m_node->scalar;
}

QString Value::toStyledString() const
{
    return StyledWriter().write(*this);
}

bool Value::operator==(const Value &other) const
{
    // Goes through the whole tree by value, not by node. Types must match too, so 1 and 1.0
    // differ.
    return type() == other.type() && m_node->scalar == other.m_node->scalar &&
           m_node->elements == other.m_node->elements && m_node->members == other.m_node->members;
}

} // namespace velmo::json

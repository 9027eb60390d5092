#pragma once

#include <QString>
#include <QStringList>
#include <QVariant>

#include <memory>
#include <vector>

namespace velmo::json {

enum ValueType {
    nullValue,
    intValue,
    uintValue,
    realValue,
    stringValue,
    arrayValue,
    objectValue,
    booleanValue
};

/// A handle on a node of a JSON tree: copies and the results of get() refer to the same node, so set()
/// through them changes the tree; assignment points the handle elsewhere. Nothing here throws: what is
/// missing or of the wrong type reads as null, "", 0 or false. A tree belongs to one thread at a time.
class Value {
public:
    Value(ValueType type = nullValue);
    Value(const char *text);
    Value(const QString &text);
    Value(int number);
    Value(unsigned number);
    Value(qint64 number);
    Value(quint64 number);
    Value(double number);
    Value(bool flag);
    /// Maps, lists, numbers and booleans become their like, enums numbers, a QDateTime ISO 8601 text in
    /// UTC ("" when it is null), an invalid variant null, and all else its text.
    Value(const QVariant &variant);
    /// Made of these very nodes. Building a deep tree with set() or append() would copy it at every level.
    static Value array(std::vector<Value> elements);
    static Value object(QMap<QString, Value> members);

    ValueType type() const;
    bool isNull() const { return type() == nullValue; }
    bool isObject() const { return type() == objectValue; }
    bool isArray() const { return type() == arrayValue; }
    bool isString() const { return type() == stringValue; }
    bool isBool() const { return type() == booleanValue; }
    bool isIntegral() const { return type() == intValue || type() == uintValue; }
    bool isNumeric() const { return isIntegral() || type() == realValue; }
    bool operator!() const { return isNull(); }

    Value get(const char *key) const;
    Value get(const QString &key) const;
    Value get(unsigned index) const;
    Value get(int index) const { return get(unsigned(index)); }
    /// The number of elements or members.
    unsigned size() const;
    bool isMember(const QString &key) const;
    QStringList memberNames() const;

    /// Stores a copy of the value. Null becomes an object first; on any other type nothing happens.
    void set(const QString &key, const Value &value);
    /// Appends a copy of the value. Null becomes an array first; on any other type nothing happens.
    void append(const Value &value);
    void remove(const QString &key);
    /// A tree of its own with the same content.
    Value clone() const;

    /// Numbers and booleans read as their JSON text.
    QString asQString() const;
    QString asString() const { return asQString(); }
    /// Fractions are cut off; a number beyond the type's range reads as the nearest one within it.
    int asInt() const;
    unsigned asUInt() const;
    qint64 asInt64() const;
    quint64 asUInt64() const;
    double asDouble() const;
    bool asBool() const;

    /// Whole numbers come as qulonglong, or qlonglong when negative; null as an invalid variant.
    QVariant toQVariant() const;
    QString toStyledString() const;

    bool operator==(const Value &other) const;
    bool operator!=(const Value &other) const { return !(*this == other); }

private:
    struct Node;
    explicit Value(std::shared_ptr<Node> node);

    std::shared_ptr<Node> m_node;
};

/// Reads one JSON text in UTF-8.
class Reader {
public:
    static constexpr int maxDepth = 100;
    static constexpr int maxBytes = 16 << 20;

    /// False, with root unchanged, for broken text and for text beyond the limits above.
    bool parse(const QByteArray &text, Value &root);
    bool parse(const QString &text, Value &root) { return parse(text.toUtf8(), root); }
    bool parse(const char *text, Value &root) { return parse(QByteArray(text), root); }

    /// Why the last parse failed, in one line.
    QString getFormattedErrorMessages() const { return m_error; }

private:
    QString m_error;
};

/// Writes compact text. Both writers put members in alphabetical order and no line end after the text.
class FastWriter {
public:
    QString write(const Value &value) const;
};

/// Writes indented text.
class StyledWriter {
public:
    QString write(const Value &value) const;
};

} // namespace velmo::json

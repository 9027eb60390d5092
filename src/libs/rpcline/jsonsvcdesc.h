#pragma once

// What a service tells about itself, in the form of JSON-RPC 1.1, and what its methods accept.

#include <QVariant>

namespace velmo {

class JsonParamType {
public:
    /// Num is a whole number that is not negative.
    enum Kind { Nil, Bit, Num, Str, Arr, Obj, Any };

    JsonParamType(Kind kind = Any) : m_kind(kind) {}

    QVariant::Type toLocalType() const;
    QString toString() const;

    /// Whether a value of that type is accepted.
    bool operator==(QVariant::Type type) const { return m_kind == Any || type == toLocalType(); }
    bool operator!=(QVariant::Type type) const { return !(*this == type); }

private:
    Kind m_kind;
};

struct JsonParamDesc {
    JsonParamType type;
    QString name;

    QVariantMap generateRaw() const;
};

struct JsonProcDesc {
    QString name;
    QString summary;
    QString help;
    bool idempotent = false;
    /// In positional order; all are required.
    QList<JsonParamDesc> params;
    JsonParamDesc returns;

    QVariantMap generateRaw() const;
};

struct JsonSvcDesc {
    QString name;
    QString id;
    QString sdversion;
    QString version;
    QString summary;
    QString help;
    QString address;
    QMap<QString, JsonProcDesc> procs;

    /// Lists the procedures only when there are at least two.
    QVariantMap generateRaw() const;
};

} // namespace velmo

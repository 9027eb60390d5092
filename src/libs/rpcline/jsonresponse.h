#pragma once

#include <QVariant>

namespace velmo {

class JsonError {
public:
    enum Code {
        ParseError = -32700,
        InvalidRequest = -32600,
        MethodNotFound = -32601,
        InvalidParams = -32602,
    };

    JsonError(int code, const QString &message, const QVariant &data = {});

    int errorCode() const { return m_error.value("code").toInt(); }
    QString message() const { return m_error.value("message").toString(); }
    QVariant data() const { return m_error.value("data"); }
    QVariantMap rawError() const { return m_error; }

private:
    QVariantMap m_error;
};

/// The answer to one request: an error with code 0 until it is given a result or another error.
class JsonResponse {
public:
    JsonResponse(const QString &id, const QString &version) : m_id(id), m_version(version) {}

    void setResult(const QVariant &result);
    void setError(const JsonError &error);

    QString id() const { return m_id; }
    QVariant result() const { return m_result; }
    JsonError error() const { return m_error; }

    /// The bytes that go to the client.
    QByteArray serialize() const;
    /// For log lines, with the texts of result and error data masked.
    QString toString() const;

private:
    QVariantMap toMap() const;

    QString m_id;
    QString m_version;
    QVariant m_result;
    JsonError m_error{0, ""};
    bool m_isError = true;
};

} // namespace velmo

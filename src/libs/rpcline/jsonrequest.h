#pragma once

#include "jsonparams.h"

class QIODevice;

namespace velmo {

/// One JSON-RPC 2.0 request, read and checked. A bad one is logged and tells what is wrong with it.
class JsonRequest {
public:
    explicit JsonRequest(const QByteArray &text);
    /// Takes all that the device has buffered as one request.
    explicit JsonRequest(QIODevice *device);

    bool parsedOk() const { return m_parsed; }
    bool invalidRequest() const { return !m_parsed || !m_fault.isEmpty(); }
    QString invalidRequestDescription() const { return m_fault; }

    /// As text, whatever type the sender chose.
    QString id() const { return m_object.value(QStringLiteral("id")).toString(); }
    QString method() const { return m_object.value(QStringLiteral("method")).toString(); }
    JsonParams params() const { return m_params; }

    bool isNotification() const { return !m_object.contains(QStringLiteral("id")); }
    bool isResponseNeeded() const { return invalidRequest() || !isNotification(); }

    /// For log lines, with the parameters' texts masked.
    QString toString() const;

private:
    void check();
    void refuse(const char *description, const char *logLine);

    QVariantMap m_object;
    bool m_parsed = false;
    QString m_fault;
    JsonParams m_params;
};

} // namespace velmo

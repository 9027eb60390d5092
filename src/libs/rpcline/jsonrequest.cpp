#include "jsonrequest.h"

#include "logtext.h"

#include <basekit/logger.h>
#include <kvtree/json.h>

#include <QIODevice>

namespace velmo {

JsonRequest::JsonRequest(const QByteArray &text)
{
    json::Reader reader;
    json::Value root;
    m_parsed = reader.parse(text, root);
    if (!m_parsed) {
        // Where the texts are in broken JSON can't be told, so none of it is shown.
        logError() << "Error parsing Json RPC request. Error is " << reader.getFormattedErrorMessages()
                   << " Request is: " << text.size() << "bytes";
        return;
    }
    m_object = root.toQVariant().toMap();
    check();
}

JsonRequest::JsonRequest(QIODevice *device) : JsonRequest(device->readAll()) {}

void JsonRequest::check()
{
    if (!m_object.contains("jsonrpc"))
        return refuse("Missing jsonrpc field", "Invalid jsonrpc field in request: ");
    // In this order the text is converted to the member's type, so the number 2.0 passes too.
    if (m_object.value("jsonrpc") != QVariant("2.0"))
        return refuse("Unsupported jsonrpc version", "Invalid jsonrpc field in request: ");
    if (!m_object.contains("method"))
        return refuse("Missing method field", "Missing method field in request: ");
    try {
        m_params = JsonParams(m_object.value("params", QVariantList()));
    } catch (const JsonParamsParseException &) {
        refuse("Invalid params field", "Invalid params field in request: ");
    }
}

void JsonRequest::refuse(const char *description, const char *logLine)
{
    m_fault = description;
    logError() << logLine << toString();
}

QString JsonRequest::toString() const
{
    return logText(m_object);
}

} // namespace velmo

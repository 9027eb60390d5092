#include "httpresponseheader.h"

#include <QStringList>

namespace velmo {

HttpResponseHeader::HttpResponseHeader(const QString &text)
{
    QStringList lines = text.split('\n');
    const QString status = lines.takeFirst().trimmed();
    if (!status.startsWith("HTTP/") && !status.startsWith("ICY "))
        return;
    m_statusCode = status.section(' ', 1, 1).toInt();
    m_reasonPhrase = status.section(' ', 2);
    for (const QString &line : qAsConst(lines)) {
        if (line.contains(':'))
            m_values.insert(line.section(':', 0, 0).trimmed().toLower(), line.section(':', 1).trimmed());
    }
}

} // namespace velmo

#include "runinfo.h"

#include <QDataStream>

namespace velmo::RunInfo {

// Entry by entry, since Qt 5 marks local time with another number than Qt 4.8 did.
QByteArray encode(const Dates &dates)
{
    constexpr qint8 localTime = 0;
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    stream << quint32(dates.size());
    for (auto entry = dates.end(); entry != dates.begin();) {
        --entry;
        const bool known = entry->isValid();
        stream << entry.key() << quint32(known ? entry->date().toJulianDay() : 0)
               << qint32(known ? entry->time().msecsSinceStartOfDay() : -1) << localTime;
    }
    return bytes;
}

Dates decode(const QByteArray &bytes)
{
    QDataStream stream(bytes);
    stream.setVersion(QDataStream::Qt_4_8);
    Dates dates;
    stream >> dates;
    return dates;
}

} // namespace velmo::RunInfo

#pragma once

#include <QDateTime>
#include <QObject>

namespace velmo {

/// Durations and clock times as text, and the system's time zone. Any thread; an object only for QML's sake.
class TimeUtils : public QObject {
    Q_OBJECT

public:
    using QObject::QObject;

    /// Durations wrap every 24 hours.
    Q_INVOKABLE static QString msToHMS(uint ms);
    Q_INVOKABLE static QString msToHMSorMS(uint ms);
    Q_INVOKABLE static QString msToHM(uint ms);
    Q_INVOKABLE static QString currTimeToHMS();

    /// "21:05", or as rich text "9:05" with a "PM" of the given size.
    Q_INVOKABLE static QString timeFormat(const QDateTime &date, bool formatTime24, int pixelSize);

    /// Points /data/etc/localtime at a zone such as "America/New_York". False leaves the old zone in force.
    Q_INVOKABLE static bool SetTimezone(const QString &timezone);
};

} // namespace velmo

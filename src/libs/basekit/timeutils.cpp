/*
 * Formats durations and clock times, and switches the system's time zone by replacing a symbolic
 * link. The switch checks the present link and the wanted zone before it changes anything; a
 * failure at any step comes back as text, which SetTimezone() logs.
 */
#include "timeutils.h"

#include "logger.h"
#include "wallclock.h"

#include <QFile>

#include <cstdio>
#include <unistd.h>

namespace velmo {
namespace {

constexpr char zoneLink[] = "/data/etc/localtime";
constexpr char newZoneLink[] = "/data/etc/localtime.new";
constexpr char zoneFolder[] = "/usr/share/zoneinfo/";

QString duration(uint ms, const char *format)
{
    // Counts from midnight, so 90000000 ms, which are 25 hours, come out as 01:00:00.
    return QTime(0, 0).addMSecs(int(ms)).toString(format);
}

/// Tables and notes lie among the zones.
bool isZoneFile(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) && file.read(4) == "TZif";
}

/// Null when the link now names the zone's file, else what went wrong.
const char *linkZone(const QString &zone)
{
    if (zone.trimmed().isEmpty())
        return "Cannot set timezone to empty string";
    // Zeroed and read one byte short, because readlink() doesn't terminate the path.
    char target[2048] = {};
    if (readlink(zoneLink, target, sizeof target - 1) < 0)
        return "Cannot find link /data/etc/localtime";
    if (!QByteArray(target).startsWith(zoneFolder))
        return "strcmp does not match";
    const QString path = zoneFolder + zone;
    if (zone.split('/').contains("..") || zone.contains(QChar::Null) || !isZoneFile(path))
        return "timezone file does not exist";

    // A link left over from an interrupted change would make symlink() fail.
    unlink(newZoneLink);
    if (symlink(path.toUtf8(), newZoneLink) != 0)
        return "cannot create symlink to timezone file";
    // Renaming replaces the old link in one step, so other programs find either the old zone or
    // the new one.
    if (std::rename(newZoneLink, zoneLink) != 0) {
        unlink(newZoneLink);
        return "cannot delete old timezone file";
    }
    return nullptr;
}

} // namespace

QString TimeUtils::msToHMS(uint ms)
{
    return duration(ms, "hh:mm:ss");
}

QString TimeUtils::msToHMSorMS(uint ms)
{
    // 3599999 ms give 59:59, and 3600000 ms give 01:00:00.
    return ms < 3600000 ? duration(ms, "mm:ss") : msToHMS(ms);
}

QString TimeUtils::msToHM(uint ms)
{
    return duration(ms, "hh:mm");
}

QString TimeUtils::currTimeToHMS()
{
    return WallClock::now().time().toString("hh:mm:ss");
}

QString TimeUtils::timeFormat(const QDateTime &date, bool formatTime24, int pixelSize)
{
    if (!date.isValid())
        return {};
    if (formatTime24)
        return date.toString("hh:mm");
    // Qt counts hours to 12 only when the format holds AP, so 21:05 is first written as "9:05 PM"
    // and then cut at the space.
    return QStringLiteral("%1<span style=\"font-size:%2px\">%3</span>")
        .arg(date.toString("h:mm AP").section(' ', 0, 0), QString::number(pixelSize), date.toString("AP"));
}

bool TimeUtils::SetTimezone(const QString &timezone)
{
    if (const char *failure = linkZone(timezone)) {
        logError() << failure;
        return false;
    }
    logInfo() << "created symlink file to " << qUtf8Printable(zoneFolder + timezone);
    return true;
}

} // namespace velmo

#include "moc_timeutils.cpp"

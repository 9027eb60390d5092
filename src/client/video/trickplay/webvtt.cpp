/*
 * Turns the text of a thumbnail track into a list of cues, in one pass over the stream. Once the
 * header has been checked, a line with an arrow opens a cue: it gives the times, the lines up to
 * the next blank one give the payload, and the first of those gives the picture's address.
 */
#include "webvtt.h"

#include <basekit/logger.h>

#include <QTextStream>
#include <QTime>
#include <QUrl>

namespace velmo {

namespace {

QString skipEmptyLines(QTextStream &stream)
{
    QString line;
    while (line.isEmpty() && !stream.atEnd())
        line = stream.readLine();
    return line;
}

QTime readTime(const QString &text)
{
    const QTime time = QTime::fromString(text, "hh:mm:ss.zzz");
    // "01:05.500" fails the format with hours and is read by this one as 65500 ms.
    return time.isValid() ? time : QTime::fromString(text, "mm:ss.zzz");
}

void readTimeStamp(const QString &line, CueUnit &cue)
{
    const QStringList parts = line.split("-->", Qt::SkipEmptyParts);
    if (parts.size() != 2) {
        logWarning() << "Error parsing que time stamp, timestamps size" << parts.size();
        return;
    }
    const QTime start = readTime(parts[0].trimmed());
    const QTime end = readTime(parts[1].trimmed());
    // Both times are checked before any is stored, so a cue gets all four time fields or keeps its
    // defaults.
    if (!start.isValid() || !end.isValid())
        return;
    cue.startText = parts[0].trimmed().remove(".000");
    cue.endText = parts[1].trimmed().remove(".000");
    cue.startMs = start.msecsSinceStartOfDay();
    cue.endMs = end.msecsSinceStartOfDay();
}

void readPayload(QTextStream &stream, CueUnit &cue)
{
    // At the end of the stream readLine() gives a null string, which ends the payload as a blank
    // line does.
    for (QString line = stream.readLine(); !line.isEmpty(); line = stream.readLine())
        cue.payload.append(line);
    // remove() changes the list's own string, so the payload's first line loses the suffix too.
    if (!cue.payload.isEmpty())
        cue.imageUrl = QUrl::fromPercentEncoding(cue.payload.first().remove("?vtt=1").toUtf8());
}

} // namespace

std::optional<QVector<CueUnit>> parseWebvtt(QIODevice &file)
{
    QTextStream stream(&file);
    stream.setCodec("UTF-8");

    const QString header = skipEmptyLines(stream);
    if (stream.atEnd()) {
        logError() << "empty file";
        return std::nullopt;
    }
    if (header.trimmed() != "WEBVTT") {
        logError() << "WEBVTT not found on start";
        return std::nullopt;
    }

    QVector<CueUnit> cues;
    for (QString line = skipEmptyLines(stream); !stream.atEnd(); line = stream.readLine().trimmed()) {
        if (line.startsWith("NOTE"))
            line = skipEmptyLines(stream);
        if (!line.contains("-->"))
            continue;
        CueUnit cue;
        readTimeStamp(line, cue);
        readPayload(stream, cue);
        cues.append(cue);
    }
    return cues;
}

} // namespace velmo

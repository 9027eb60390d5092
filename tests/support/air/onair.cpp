/*
 * Builds the description of stations as nested JSON objects, writes it to a file and has the air
 * load that file through command(). The builders touch nothing outside themselves; a change
 * reaches the air with broadcast() or a direct command.
 */
#include "onair.h"

#include "media.h"

#include <air/commands.h>

#include <QJsonDocument>

namespace velmo::test::onair {

namespace {

// Keys of `more` win. The merge is one level deep: a "faults" object in `more` replaces an earlier
// one whole, so two faults do not add up.
QJsonObject merged(QJsonObject object, const QJsonObject &more)
{
    for (auto entry = more.begin(); entry != more.end(); ++entry)
        object[entry.key()] = entry.value();
    return object;
}

QJsonArray toArray(const QList<QJsonObject> &objects)
{
    QJsonArray array;
    for (const QJsonObject &object : objects)
        array.append(object);
    return array;
}

} // namespace

QJsonObject channel(const QString &number, const QString &name, const QJsonObject &more)
{
    return merged({{"number", number},
                   {"name", name},
                   {"film", media::path("mpeg2-ac3.ts")},
                   {"languages", QJsonArray{"eng", "spa"}}},
                  more);
}

QJsonObject station(double mhz, const QList<QJsonObject> &channels, const QJsonObject &more)
{
    return merged({{"mhz", mhz}, {"channels", toArray(channels)}}, more);
}

QJsonObject show(const QString &title, double minutes, const QString &description, const QString &rating)
{
    // The description becomes the one member of "episodes", even when it is empty.
    return {
        {"title", title}, {"minutes", minutes}, {"episodes", QJsonArray{description}}, {"rating", rating}};
}

QJsonObject fault(const QString &part, const QString &kind)
{
    return {{"faults", QJsonObject{{part, kind}}}};
}

void broadcast(const QList<QJsonObject> &stations)
{
    writeFile("/tmp/stations.json", QJsonDocument(toArray(stations)).toJson());
    command("load /tmp/stations.json");
}

QString command(const QString &words)
{
    std::vector<std::string> split;
    // Blanks part the words and quotes have no meaning, so an argument cannot contain a blank.
    for (const QString &word : words.split(' ', Qt::SkipEmptyParts))
        split.push_back(word.toStdString());
    return QString::fromStdString(air::execute(split));
}

} // namespace velmo::test::onair

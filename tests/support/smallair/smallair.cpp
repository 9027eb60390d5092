/*
 * Puts a table of channels on the air, stores it as device settings, and checks what the
 * television makes of it. The colour names the film to send and is also what plays() looks for.
 * The tone is only compared, so it must match the sound of that film.
 */
#include "smallair.h"

#include <television.h>

#include <QJsonDocument>

namespace velmo::test::smallair {

void broadcast(const std::vector<Channel> &channels)
{
    // One station for each frequency: the four default channels become two, at 177 and 473 MHz.
    QMap<int, QList<QJsonObject>> byFrequency;
    for (const Channel &channel : channels) {
        byFrequency[channel.mhz] << onair::channel(
            channel.id, channel.name,
            {{"program", channel.program},
             {"film", media::path(QString("plain-%1.ts").arg(channel.colour))},
             {"shows", QJsonArray{onair::show("A show", 600, {}, channel.rating)}}});
    }
    QList<QJsonObject> stations;
    for (const int mhz : byFrequency.keys())
        stations << onair::station(mhz, byFrequency[mhz], {{"eventTables", 1}});
    onair::broadcast(stations);
}

void storeChannels(const QVariantMap &moreSettings)
{
    QVariantList records;
    for (const Channel &channel : all) {
        records << QVariantMap{{"virtual_channel_id", channel.id},
                               {"service_name", channel.name},
                               {"frequency", QString::number(channel.mhz * 1'000'000)},
                               {"program_id", QString::number(channel.program)},
                               {"is_filtered", false}};
    }
    QVariantMap settings{{"channels", records}, {"livetv", QVariantMap{{"modulation", "8VSB"}}}};
    // Replaces whole top-level entries: a "livetv" among moreSettings drops the modulation set
    // above.
    settings.insert(moreSettings);
    writeFile("/.velmo/devicesettings.json", QJsonDocument::fromVariant(settings).toJson());
}

testing::AssertionResult plays(const Channel &channel, QPoint where)
{
    const QSize screen = tv::screenshot().size();
    // Scales the point from the 1920x1080 frame to the real screen: on 1280x720, (1500, 300)
    // becomes (1000, 200).
    auto seen = tv::waitForPixel(where.x() * screen.width() / 1920, where.y() * screen.height() / 1080,
                                 QColor(channel.colour), 48);
    // Sound is awaited only once the colour is there; otherwise the failed pixel check is the
    // result.
    return (seen ? media::waitForTone(channel.tone) : seen) << " on " << channel.id;
}

} // namespace velmo::test::smallair

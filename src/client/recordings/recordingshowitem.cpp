#include "recordingshowitem.h"

#include <basekit/roletable.h>
#include <kvtree/json.h>

namespace velmo {

namespace {

const RoleTable &roles()
{
    static const RoleTable table(RecordingShowItem::staticMetaObject, {
                                                                          {233, "showId"},
                                                                          {234, "title"},
                                                                          {235, "synopsis"},
                                                                          {236, "seasonCount"},
                                                                          {237, "episodeCount"},
                                                                          {238, "seasons"},
                                                                          {239, "horizontalThumbPath"},
                                                                          {240, "verticalThumbPath"},
                                                                      });
    return table;
}

} // namespace

RecordingShowItem &RecordingShowItem::operator=(const RecordingShowItem &other)
{
    m = other.m;
    return *this;
}

RecordingShowItem RecordingShowItem::fromJson(const json::Value &record)
{
    RecordingShowItem show;
    show.m.title = record.get("title").asQString();
    show.m.lastRecorded = record.get("last_recorded").asInt64();
    show.m.episodeCount = record.get("count").asInt();
    if (show.m.thumbs.read(record.get("thumbs")))
        show.m.showId = record.get("show_id").asQString();
    return show;
}

void RecordingShowItem::reset()
{
    m.lastRecorded = std::exchange(m, {}).lastRecorded;
}

QHash<int, QByteArray> RecordingShowItem::roleNames()
{
    return roles().names();
}

QVariant RecordingShowItem::data(int role) const
{
    return roles().read(*this, role);
}

void RecordingShowItem::addSeason(int season)
{
    const QString text = QString::number(season);
    if (m.seasons.contains(text))
        return;
    m.seasons.append(text);
    std::sort(m.seasons.begin(), m.seasons.end(), std::greater());
    emit seasonCountChanged();
}

void RecordingShowItem::setEpisodeCount(int count)
{
    if (std::exchange(m.episodeCount, count) != count)
        emit episodeCountChanged();
}

} // namespace velmo

#include "moc_recordingshowitem.cpp"

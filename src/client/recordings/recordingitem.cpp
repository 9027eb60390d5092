#include "recordingitem.h"

#include <basekit/logger.h>
#include <basekit/roletable.h>
#include <basekit/wallclock.h>
#include <kvtree/json.h>

#include <QCoreApplication>

namespace velmo {

namespace {

const RoleTable &roles()
{
    // clang-format off
    static const RoleTable table(RecordingItem::staticMetaObject, {
        {233, "recordingId"},         {234, "duration"},             {235, "actualDuration"},
        {236, "watchedDuration"},     {237, "isWatched"},            {238, "startTime"},
        {239, "endTime"},             {240, "startTimeEpoch"},       {241, "endTimeEpoch"},
        {242, "recordingStatus"},     {243, "channelId"},            {244, "channelMajorName"},
        {245, "programId"},           {246, "showId"},               {247, "title"},
        {248, "synopsis"},            {249, "season"},               {250, "episode"},
        {251, "episodeTitle"},        {252, "rating"},               {253, "horizontalThumbPath"},
        {254, "verticalThumbPath"},   {255, "inConflictWith"},       {256, "isOnNow"},
        {257, "isCurrentlyRecording"}, {258, "isCurrentlyProcessing"}, {259, "trickplayUrl"},
    });
    // clang-format on
    return table;
}

const QHash<QString, RecordingStatus::Status> statuses = {
    {"future_ok", RecordingStatus::FutureOk},
    {"future_conflict", RecordingStatus::FutureConflict},
    {"future_no_channel", RecordingStatus::FutureNoChannel},
    {"ok", RecordingStatus::Recorded},
    {"created", RecordingStatus::Created},
};

const QHash<QString, RecordingItem::CategoryTypes> categories = {
    {"TV Show", RecordingItem::CategoryTVShow},
    {"Movie", RecordingItem::CategoryMovie},
    {"Sport", RecordingItem::CategorySport},
};

QUrl urlOf(const json::Value &text)
{
    return QUrl::fromEncoded(text.asQString().toUtf8());
}

bool readProgramData(const json::Value &program, RecordingItem::Fields &to)
{
    if (!program.isObject()) {
        logError() << "program_data is not object";
        return false;
    }
    const auto text = [&](const char *key) { return program.get(key).asQString(); };
    if (!program.get("show_id").isNull()) {
        to.showId = text("show_id");
        to.episode = text("episode").toInt();
        to.season = text("season").toInt();
        to.episodeTitle = text("ep_title");
    }
    to.category = categories.value(text("category"), RecordingItem::CategoryOther);
    to.programId = text("program_id");
    to.title = text("title");
    to.synopsis = text("synopsis");
    to.type = text("type");
    to.rating = text("rating");
    return to.thumbs.read(program.get("thumbs"));
}

} // namespace

RecordingItem::RecordingItem(const Fields &fields, QObject *parent) : QObject(parent), m(fields)
{
    moveToThread(qApp->thread());
}

RecordingItem &RecordingItem::operator=(const RecordingItem &other)
{
    m = other.m;
    return *this;
}

RecordingItem RecordingItem::fromJson(const json::Value &record)
{
    const auto text = [&](const char *key) { return record.get(key).asQString(); };
    const auto seconds = [&](const char *key) { return int(record.get(key).asUInt()); };

    Fields fields;
    fields.duration = seconds("duration");
    fields.startTimeEpoch = record.get("start").asInt64();
    fields.endTimeEpoch = record.get("end").asInt64();
    fields.actualDuration = seconds("actual_duration");
    fields.watchedDuration = seconds("watched_duration");
    fields.trickplayUrl = urlOf(record.get("trickplay"));
    fields.recordingStatus = statuses.value(text("recording_status"), RecordingStatus::NoData);
    fields.channelId = text("channel_id");
    fields.channelMajorName = text("channel_major_name");
    fields.inConflictWith = text("in_conflict_with");
    fields.thumbs.horizontal = Thumbnails::withScheme(urlOf(record.get("thumbs").get(0)).toString());
    if (readProgramData(record.get("program_data"), fields))
        fields.recordingId = text("id");

    RecordingItem item(fields);
    item.setIsWatched(record.get("watched").asBool());
    return item;
}

QHash<int, QByteArray> RecordingItem::roleNames()
{
    return roles().names();
}

QVariant RecordingItem::data(int role) const
{
    return roles().read(*this, role);
}

bool RecordingItem::isOnNow() const
{
    const qint64 now = WallClock::secsSinceEpoch();
    return m.startTimeEpoch <= now && now < m.endTimeEpoch;
}

bool RecordingItem::isCurrentlyRecording() const
{
    return isOnNow() && m.recordingStatus == RecordingStatus::FutureOk;
}

bool RecordingItem::isCurrentlyProcessing() const
{
    return m.endTimeEpoch < WallClock::secsSinceEpoch() && m.recordingStatus == RecordingStatus::FutureOk;
}

void RecordingItem::setWatchedDuration(int seconds)
{
    if (std::exchange(m.watchedDuration, seconds) != seconds)
        emit recordingChanged(m.recordingId);
}

bool RecordingItem::isWatched() const
{
    // In single precision exactly nine tenths fall just short.
    return m.watched || (m.actualDuration != 0 && float(m.watchedDuration) / float(m.actualDuration) >= 0.9);
}

void RecordingItem::setIsWatched(bool watched)
{
    if (watched == isWatched())
        return;
    m.watched = watched;
    emit recordingChanged(m.recordingId);
}

void RecordingItem::setRecordingStatus(RecordingStatus::Status status)
{
    if (std::exchange(m.recordingStatus, status) != status)
        emit recordingChanged(m.recordingId);
}

} // namespace velmo

#include "moc_recordingitem.cpp"

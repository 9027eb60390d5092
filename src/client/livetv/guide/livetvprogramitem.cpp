/*
 * Gives QML and the models their view of one programme: a plain record goes in, and times, texts
 * and the state of its recording come out, worked out at each call. The programme's state sits in
 * the struct m, so copying an item or catching up with the shared one is a single assignment.
 * Changes of the recording's status and end are signalled; filling and assigning are silent.
 */
#include "livetvprogramitem.h"

#include "application.h"
#include "livetvprogramitemfactory.h"
#include "settings/devicesettings.h"

#include <basekit/roletable.h>
#include <basekit/wallclock.h>

namespace velmo {

namespace {

using Item = LiveTvProgramItem;
using Status = velmo::RecordingStatus;

// Two rows carry a third name because the class has no property localStartTime or localEndTime; it
// has fullStartTime and fullEndTime.
const RoleTable &roles()
{
    static const RoleTable table(Item::staticMetaObject,
                                 {
                                     {Item::ProgramDbId, "programDbId"},
                                     {Item::StartTime, "startTime"},
                                     {Item::EndTime, "endTime"},
                                     {Item::LocalStartTime, "localStartTime", "fullStartTime"},
                                     {Item::LocalEndTime, "localEndTime", "fullEndTime"},
                                     {Item::StartTimeEpoch, "startTimeEpoch"},
                                     {Item::StartTimeString, "startTimeString"},
                                     {Item::StartTimeSuffixString, "startTimeSuffixString"},
                                     {Item::ChannelName, "channelName"},
                                     {Item::ChannelLogo, "channelLogo"},
                                     {Item::ChannelId, "channelId"},
                                     {Item::ChannelVirtualId, "channelVirtualId"},
                                     {Item::IsNew, "isNew"},
                                     {Item::MediaId, "media_id"},
                                     {Item::Title, "title"},
                                     {Item::Synopsis, "synopsis"},
                                     {Item::RatingTv, "ratingTv"},
                                     {Item::RatingMpaa, "ratingMpaa"},
                                     {Item::Season, "season"},
                                     {Item::Episode, "episode"},
                                     {Item::EpisodeTitle, "episodeTitle"},
                                     {Item::OriginalDate, "originalDate"},
                                     {Item::Thumbnails, "thumbnails"},
                                     {Item::MediaType, "mediaType"},
                                     {Item::HorizontalThumbPath, "horizontalThumbPath"},
                                     {Item::VerticalThumbPath, "verticalThumbPath"},
                                     {Item::ProgramId, "programId"},
                                     {Item::IsRecording, "isRecording"},
                                     {Item::IsRecordingWarning, "isRecordingWarning"},
                                     {Item::RecordingStatus, "recordingStatus"},
                                     {Item::RecordingId, "recordingId"},
                                     {Item::EpgString, "epgString"},
                                 });
    return table;
}

} // namespace

LiveTvProgramItem::LiveTvProgramItem(QObject *parent) : QObject(parent)
{
    // The factory may build an item on any thread, while its signals and its deletion belong to
    // the GUI thread. Qt moves an object only while it has no parent, so one with a parent stays
    // in its parent's thread.
    moveToThread(qApp->thread());
    m.info.programDbId = "-1";
    m.info.title = "Unnamed Program";
}

LiveTvProgramItem::LiveTvProgramItem(const LiveTvProgramInfo &info, QObject *parent)
    : LiveTvProgramItem(parent)
{
    fromLiveTvProgramInfo(info);
}

LiveTvProgramItem::LiveTvProgramItem(const LiveTvProgramItem &other) : LiveTvProgramItem(other.parent())
{
    *this = other;
}

LiveTvProgramItem &LiveTvProgramItem::operator=(const LiveTvProgramItem &other)
{
    m = other.m;
    return *this;
}

void LiveTvProgramItem::fromLiveTvProgramInfo(const LiveTvProgramInfo &info)
{
    m.info = info;
    // The setting is kept as it is now; after a change the item tells the old format until it is
    // filled again.
    m.time24 = Application::instance()->deviceSettings()->get("time.time_24", true).toBool();
}

void LiveTvProgramItem::refresh()
{
    // The key comes from our own record. When the factory has no such item any more, this copy
    // stays as it was.
    if (const LiveTvProgramItemPtr shared = LiveTvProgramItemFactory::find(m.info))
        *this = *shared;
}

QHash<int, QByteArray> LiveTvProgramItem::roleNames()
{
    return roles().names();
}

QVariant LiveTvProgramItem::data(int role) const
{
    return roles().read(*this, role);
}

QString LiveTvProgramItem::startTimeString() const
{
    // AP in the pattern makes Qt count to 12: 21:05 becomes "9:05 PM", and the part before the
    // blank is "9:05". The 24-hour text has no blank and stays whole.
    return QLocale::c().toString(fullStartTime().time(), m.time24 ? "hh:mm" : "h:mm AP").section(' ', 0, 0);
}

QString LiveTvProgramItem::startTimeSuffixString() const
{
    return m.time24 ? "" : QLocale::c().toString(fullStartTime().time(), "AP");
}

QString LiveTvProgramItem::epgString() const
{
    // One arg() call fills the three places at once, so a "%1" in a title stays as it is; escaping
    // keeps a "<" in it from being read as markup.
    return QString(R"(<span style="font-size:36px">%1</span><span style="font-size:24px">%2</span> • %3)")
        .arg(startTimeString(), startTimeSuffixString(), m.info.title.toHtmlEscaped());
}

bool LiveTvProgramItem::isOnNow() const
{
    const qint64 now = WallClock::secsSinceEpoch();
    // The end is exclusive: at 21:00:00 a programme from 20:00 to 21:00 is over, and the one from
    // 21:00 is on.
    return m.info.startTime <= now && now < m.info.endTime;
}

QDateTime LiveTvProgramItem::originalDate() const
{
    const QString &text = m.info.originalDate;
    // "2019" gives 1 January 2019; an empty text gives an invalid date.
    return QDateTime::fromString(text, text.contains('-') ? "yyyy-MM-dd" : "yyyy");
}

LiveTvProgramItem::MediaTypes LiveTvProgramItem::mediaType() const
{
    static const QHash<QString, MediaTypes> types = {
        {"Sport", Sports_Event}, {"Movie", Feature_Film}, {"Other", Other}};
    // An empty or unknown type counts as Series, which is why "Other" needs an entry of its own.
    return types.value(m.info.mediaType, Series);
}

void LiveTvProgramItem::setRecordingStatus(int status)
{
    if (std::exchange(m.recordingStatus, status) != status)
        emit recordingChanged(m.info.programDbId);
}

void LiveTvProgramItem::setRecordingEndTime(qint64 seconds)
{
    // isRecording() depends on the end too, so a new end goes out by the same signal.
    if (std::exchange(m.recordingEndTime, seconds) != seconds)
        emit recordingChanged(m.info.programDbId);
}

bool LiveTvProgramItem::isRecording() const
{
    // A planned recording counts until its end has passed, also before it has begun.
    return m.recordingStatus == Status::Recorded ||
           (m.recordingStatus == Status::FutureOk && m.recordingEndTime > WallClock::secsSinceEpoch());
}

bool LiveTvProgramItem::isRecordingWarning() const
{
    return m.recordingStatus == Status::FutureConflict || m.recordingStatus == Status::FutureNoChannel;
}

} // namespace velmo

#include "moc_livetvprogramitem.cpp"

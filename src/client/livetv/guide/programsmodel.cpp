/*
 * Lists what is on in one half-hour segment, or at this moment, on the visible channels.
 * updateTimes() sets the bounds, obtainData() queries between them, and two timers keep the rows
 * current: one moves the segment on at the half hour, the other takes out programmes as they end.
 * A new segment or mode changes the bounds alone; the rows follow with the next obtainData().
 */
#include "programsmodel.h"

#include "application.h"
#include "livetv/channels/livetvchannelsdata.h"
#include "livetvdatabase.h"

#include <basekit/versionutils.h>
#include <basekit/wallclock.h>

namespace velmo {

namespace {

constexpr qint64 halfHour = 1800;
/// So close to the segment's end, ended programmes wait for its reload.
constexpr qint64 lastSeconds = 300;

LiveTvProgramInfos withChannels(const LiveTvProgramInfos &programs)
{
    LiveTvProgramInfos named;
    for (LiveTvProgramInfo program : programs) {
        const auto channel = Application::instance()->liveTVChannels()->getChannelById(program.channelId);
        if (!channel || !channel->isVisible())
            continue;
        program.channelVirtualId = channel->virtualId();
        program.channelName = channel->name();
        program.channelLogo = channel->iconOn();
        named.append(program);
    }
    // Stable, so programmes of one channel keep the order of the query.
    std::stable_sort(named.begin(), named.end(), [](const auto &a, const auto &b) {
        return VersionUtils::compare(a.channelVirtualId, b.channelVirtualId) < 0;
    });
    return named;
}

} // namespace

ProgramsModel::ProgramsModel(QObject *parent) : ProgramListModel(parent)
{
    connect(&m_guide, &GuideWatcher::changed, this, &ProgramsModel::obtainData);
    connect(&m_guide, &GuideWatcher::clockChanged, this, [this] {
        if (m_start.isValid())
            updateTimes();
    });
    connect(&m_halfHour, &QTimer::timeout, this, &ProgramsModel::segmentExpired);
    connect(&m_expiry, &QTimer::timeout, this, &ProgramsModel::itemExpired);
}

void ProgramsModel::setSegment(int segment)
{
    m_segment = segment;
    updateTimes();
}

void ProgramsModel::setOnlyNow(bool onlyNow)
{
    m_onlyNow = onlyNow;
    emit onlyNowChanged();
    updateTimes();
}

void ProgramsModel::roundTimeDown(QDateTime &time)
{
    // 20:47:12 is 17 min 12 s past the half hour, so 20:30:00 is left.
    time = time.addMSecs(-time.time().msecsSinceStartOfDay() % (halfHour * 1000));
}

void ProgramsModel::updateTimes()
{
    // From the count of seconds: Qt's sums of local times go wrong in the hour that autumn repeats.
    const qint64 start = WallClock::msecsSinceEpoch() + m_segment * halfHour * 1000;
    m_start = m_end = QDateTime::fromMSecsSinceEpoch(start);
    m_halfHour.stop();
    if (!isMoment()) {
        // At 20:47, segment 0 runs from 20:47 to 21:00 and segment 1 from 21:00 to 21:30.
        m_end = QDateTime::fromMSecsSinceEpoch(start + halfHour * 1000);
        roundTimeDown(m_end);
        if (m_segment > 0)
            roundTimeDown(m_start);
        // Taking the segment's offset off again gives the next half hour of the clock: for segment
        // 1 above, 21:30 less 30 minutes, so it rings at 21:00:01.
        m_halfHour.ringAt(m_end.toSecsSinceEpoch() - m_segment * halfHour + 1);
    }
    emit segmentStartTimeChanged();
    emit segmentEndTimeChanged();
}

void ProgramsModel::segmentExpired()
{
    updateTimes();
    obtainData();
}

bool ProgramsModel::obtainData()
{
    m_expiry.stop();
    if (isMoment())
        updateTimes();
    if (m_start.isValid()) {
        // The start of segment 0 may be minutes old; asking from the present second leaves out
        // what has ended since.
        const qint64 from =
            m_segment == 0 && !isMoment() ? WallClock::secsSinceEpoch() : m_start.toSecsSinceEpoch();
        // One second wide, which finds what has started by now and not yet ended.
        const qint64 to = isMoment() ? from + 1 : m_end.toSecsSinceEpoch();
        setPrograms(withChannels(LiveTvDatabase::instance()->queryAllChannelsForPrograms(from, to)));
    }
    emit itemsCountChanged();
    if (m_segment == 0)
        findNextItemExpiration();
    return true;
}

void ProgramsModel::findNextItemExpiration()
{
    std::optional<qint64> earliest;
    // A channel with a gap has no row whose end could ring, so the next start counts as well.
    if (isMoment())
        earliest = LiveTvDatabase::instance()->nextStart(m_start.toSecsSinceEpoch());
    for (int row = 0; row < rowCount(); ++row)
        earliest = qMin(earliest.value_or(LLONG_MAX), program(row).endTime);
    if (earliest)
        m_expiry.ringAt(*earliest + 1);
}

void ProgramsModel::itemExpired()
{
    if (isMoment()) {
        obtainData();
        return;
    }
    const qint64 now = WallClock::secsSinceEpoch();
    // At 20:56 with the end at 21:00, 240 s are left, so the rows stay until segmentExpired()
    // loads new ones.
    if (m_end.toSecsSinceEpoch() - now <= lastSeconds)
        return;
    const int before = rowCount();
    // Backwards, so that a removal does not shift the rows still to be checked.
    for (int row = before - 1; row >= 0; --row) {
        if (program(row).endTime <= now)
            removePrograms(row, 1);
    }
    if (rowCount() != before)
        emit itemsCountChanged();
    findNextItemExpiration();
}

} // namespace velmo

#include "moc_programsmodel.cpp"

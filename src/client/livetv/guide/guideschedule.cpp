#include "guideschedule.h"

#include "livetvdatabase.h"

#include <basekit/wallclock.h>

#include <map>

namespace velmo {

namespace {

/// As far as a station's clock may be from ours: stations disagree about the leap seconds.
constexpr qint64 clockTolerance = 20;
/// What a station can announce. A programme that begins later has a wrong date.
constexpr qint64 longestPlan = 16 * 24 * 3600;
/// More than a screen can show; laying out text takes its time.
constexpr int longestTitle = 255, longestSynopsis = 8192;

/// A programme of whole minutes that begins at 7:59:57 is the one at eight.
LiveTvProgramInfo onTheMinute(LiveTvProgramInfo program)
{
    const qint64 error = (program.startTime + 30) % 60 - 30;
    if ((program.endTime - program.startTime) % 60 == 0 && qAbs(error) <= clockTolerance) {
        program.startTime -= error;
        program.endTime -= error;
    }
    return program;
}

QString printable(const QString &broadcast, int longest)
{
    QString text = broadcast.size() > longest ? broadcast.left(longest - 1) + "…" : broadcast;
    std::replace_if(
        text.begin(), text.end(), [](QChar letter) { return letter.category() == QChar::Other_Control; },
        ' ');
    return text.simplified();
}

QVariantMap mapOf(const GuideSchedule::Cell &cell)
{
    QVariantMap map{
        {"start", double(cell.start)}, {"end", double(cell.end)}, {"known", cell.program.has_value()}};
    if (cell.program) {
        map["title"] = printable(cell.program->title, longestTitle);
        map["synopsis"] = printable(cell.program->synopsis, longestSynopsis);
        map["rating"] = printable(cell.program->ratingTv, longestTitle);
    }
    return map;
}

} // namespace

GuideSchedule::GuideSchedule(QObject *parent) : QObject(parent)
{
    connect(&m_guide, &GuideWatcher::changed, this, [this] {
        ++m_revision;
        emit changed();
    });
}

double GuideSchedule::horizon() const
{
    const qint64 now = WallClock::secsSinceEpoch();
    return double(LiveTvDatabase::instance()->lastEnd(now + longestPlan).value_or(0));
}

QVariantList GuideSchedule::cells(const QString &channelId, double from, double to) const
{
    LiveTvDatabase *database = LiveTvDatabase::instance();
    qint64 first = qint64(from) - clockTolerance, last = qint64(to) + clockTolerance;
    // What reaches out of the span may be cut short by a programme that lies outside it.
    for (const LiveTvProgramInfo &program : database->queryByChannelOverlapping(channelId, first, last)) {
        first = qMin(first, program.startTime);
        last = qMax(last, program.endTime);
    }
    const LiveTvProgramInfos programs = database->queryByChannelOverlapping(channelId, first, last);

    QVariantList maps;
    for (const Cell &cell : layOut(programs, qint64(from), qint64(to)))
        maps.append(mapOf(cell));
    return maps;
}

std::vector<GuideSchedule::Cell> GuideSchedule::layOut(const LiveTvProgramInfos &newestFirst, qint64 from,
                                                       qint64 to)
{
    std::map<qint64, Cell> byEnd;
    const auto fillWhatIsFree = [&](qint64 start, qint64 end,
                                    const std::optional<LiveTvProgramInfo> &program) {
        while (start < end) {
            const auto taken = byEnd.upper_bound(start);
            const qint64 stop = taken == byEnd.end() ? end : qMin(end, taken->second.start);
            if (start < stop)
                byEnd.emplace(stop, Cell{start, stop, program});
            start = taken == byEnd.end() ? end : taken->first;
        }
    };
    for (const LiveTvProgramInfo &stored : newestFirst) {
        const LiveTvProgramInfo program = onTheMinute(stored);
        fillWhatIsFree(program.startTime, program.endTime, program);
    }
    fillWhatIsFree(from, to, std::nullopt);

    std::vector<Cell> cells;
    for (auto cell = byEnd.upper_bound(from); cell != byEnd.end() && cell->second.start < to; ++cell)
        cells.push_back(cell->second);
    return cells;
}

} // namespace velmo

#include "moc_guideschedule.cpp"

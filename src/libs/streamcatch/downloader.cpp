/*
 * Chooses what comes next in a stream and feeds it to the queue. open() follows a master playlist
 * to a variant that loads and sets the first segment; work() then loops, and each round loads a
 * segment, reloads a live playlist or ends the run. The mutex ties m_next to the queue's run:
 * seek() changes both together, and goOn() refuses a step of the worker whose run has been
 * overtaken. Such a step is given up, and the next round starts from the segment that the seek
 * chose.
 */
#include "downloader.h"

#include "hlslog.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace velmo::hls {

using namespace std::chrono_literals;

namespace {

constexpr size_t longestPlaylist = 8 << 20;
// The third failure in a row ends the run, so no more than two segments are skipped one after the
// other.
constexpr int mostLeftOut = 3;
/// Segments that begin together do so only roughly, in seconds.
constexpr double slack = 0.25;

std::chrono::milliseconds toTime(double seconds)
{
    return std::chrono::milliseconds(int64_t(seconds * 1000));
}

/// Where to join a live stream: far enough from its end for the next segments to come in time.
const Segment &livePoint(const Playlist &list)
{
    // A list that is 60 seconds long with a target duration of 6 is joined at second 42.
    return list.segmentAt(list.duration() - 3 * list.targetDuration);
}

/// The end of a segment, of this or a later one, at which going over to the other list plays the least twice.
double bestChange(const Playlist &list, const Segment &done, const Playlist &other)
{
    constexpr double longestWait = 60;
    double best = 0;
    double least = std::numeric_limits<double>::max();
    // The walk needs `done` to be an element of list.segments itself, not a copy. It stops before
    // the last segment, after which there is nothing left to change for.
    for (const Segment *each = &done; each != &list.segments.back(); ++each) {
        const double end = each->start + each->duration;
        // What the other list would repeat. With segments of 6 seconds here and 10 there, changing
        // at 12, 18, 24 or 30 repeats 2, 8, 4 or 0 seconds, so 30 wins. Overlaps below the slack
        // count as equal, and the earliest of them is taken.
        const double twice = std::max(end - other.segmentAt(end + slack).start, slack);
        if (twice < least && end <= done.start + longestWait) {
            least = twice;
            best = end;
        }
    }
    return best;
}

} // namespace

// The lambda tells the client whether its transfer belongs to a run that has been overtaken, which
// is why seek() wakes the client.
Downloader::Downloader(const std::string &userAgent, const Options &options, SegmentQueue &queue)
    : m_options(options),
      m_queue(queue),
      m_client({userAgent, {}, "/tmp/hls-velmo-cookies.dat", "/tmp/hls-velmo-cookies.jar"},
               [this] { return !m_queue.isCurrent(m_run); })
{
}

StreamFailure Downloader::open(const std::string &url)
{
    m_playlistUrl = url;
    LoadedPointer list = load(url);
    if (!list->variants.empty()) {
        // From here on load() refuses a further master playlist, and the variants' relative
        // addresses are resolved against this one.
        m_masterUrl = list->url;
        m_variants = VariantChoice(list->variants, m_options.mostBitRate);
        if (!m_variants.best()) {
            log(HlsMsgFailure,
                loggable(url) + ": each variant has its sound apart, or a codec that the box lacks");
            return StreamFailure::Unsupported;
        }
        // A variant that fails is struck out, so best() moves on to the next and is null in the
        // end. No answer at all stops the search at once.
        do
            list = loadBestVariant();
        while (list->failure != StreamFailure::None && list->failure != StreamFailure::NoAnswer &&
               m_variants.best());
    }
    if (list->failure != StreamFailure::None)
        return list->failure;

    // The start counts from behind the pre-roll: a pre-roll of 10 and a start of 90 give second
    // 100 of the playlist.
    const Segment &first = list->ended || m_options.start
                               ? list->segmentAt(m_options.preRoll + m_options.start.value_or(0))
                               : livePoint(*list);
    m_lastGrowth = Clock::now();
    m_reloadDue = m_lastGrowth + toTime(list->targetDuration);
    const std::lock_guard lock(m_mutex);
    m_playlist = list;
    m_next = first.sequence;
    m_startOfRun = first.start;
    return StreamFailure::None;
}

/// Never null; only the stream's own address may lead to a master playlist.
Downloader::LoadedPointer Downloader::load(const std::string &url)
{
    const std::optional<std::string> text = m_client.fetch(url, longestPlaylist);
    Loaded list{text ? Playlist::parse(*text) : Playlist(), m_client.response().url};
    const auto refuse = [&](const char *reason) {
        list = {{{}, {}, 0, false, StreamFailure::Damaged, reason}, {}};
    };
    if (!text)
        list.failure = m_client.failure();
    else if (!list.variants.empty() && (!m_masterUrl.empty() || playlist()))
        refuse("a variant is a master playlist");
    else if (!list.segments.empty() && !list.ended && list.targetDuration <= 0)
        refuse("it is live and has no target duration");

    // A reloaded live list goes on with the times of the one before, so that positions keep their
    // meaning while old segments drop out at the front.
    if (const auto before = playlist(); list.failure == StreamFailure::None && before && !before->ended)
        list.continueTimes(*before);
    // After a seek the failure may be just the transfer that was broken off, so it isn't logged.
    if (list.failure != StreamFailure::None && m_queue.isCurrent(m_run))
        log(HlsMsgFailure,
            text ? loggable(url) + " is refused: " + list.failureText : m_client.failureText());
    return std::make_shared<Loaded>(std::move(list));
}

/// Makes it the current one; on failure, strikes it out.
Downloader::LoadedPointer Downloader::loadBestVariant()
{
    const Variant *variant = m_variants.best(m_variant.uri);
    const std::string url = resolve(variant->uri, m_masterUrl);
    LoadedPointer list = load(url);
    if (list->failure == StreamFailure::None && m_queue.isCurrent(m_run)) {
        log(HlsMsgProgress, "variant of " + std::to_string(variant->bandwidth) + " bit/s");
        m_variant = *variant;
        m_playlistUrl = url;
    } else if (m_queue.isCurrent(m_run) || m_queue.isClosed()) {
        // A variant isn't blamed for a transfer that a seek broke off. After a close it is struck
        // out all the same, so that the loop in open() comes to its end.
        m_variants.drop(variant);
    }
    return list;
}

void Downloader::work()
{
    while (!m_queue.isClosed()) {
        // Playlist, segment and run are read under the lock that seek() holds, so they fit
        // together. `list` also keeps the segment alive after the unlock.
        std::unique_lock lock(m_mutex);
        const LoadedPointer list = m_playlist;
        const Segment *segment = list->find(m_next);
        if (const SegmentQueue::Run run = m_queue.run(); std::exchange(m_run, run) != run) {
            m_resetMark = true;
            m_changeFrom = 0;
            m_deliveredAny = false;
            m_leftOut = 0;
        }
        lock.unlock();

        // In a live list, a missing segment means that it isn't listed yet; in a finished one,
        // that the end is reached.
        if (!list->ended && (!segment || Clock::now() >= m_reloadDue))
            followLivePlaylist(*list, !segment);
        else if (segment)
            loadSegment(*list, *segment);
        else
            endRun(m_deliveredAny ? StreamFailure::None : m_lastFailure);
    }
}

void Downloader::loadSegment(const Loaded &list, const Segment &segment)
{
    // The exchange has to stand first: behind a true `discontinuity` it would be skipped, and the
    // mark would stay set for the next segment.
    m_queue.beginSegment(m_run, std::exchange(m_resetMark, false) || segment.discontinuity);
    const SegmentLoader::Outcome outcome = m_segments.load(m_run, segment, list.url);
    m_queue.endSegment(m_run);
    // Moves on before the outcome is judged, so a segment that failed isn't tried again. After a
    // seek the outcome no longer matters.
    if (!goOn(nullptr, segment.sequence + 1))
        return;

    m_lastFailure = outcome.failure;
    if (outcome.failure == StreamFailure::None) {
        log(HlsMsgProgress,
            "segment " + std::to_string(segment.sequence) + ", " + std::to_string(outcome.bytes) + " bytes");
        m_deliveredAny = true;
        m_leftOut = 0;
        m_variants.noteTransfer(outcome.bytes, outcome.seconds);
        changeVariant(list, segment);
    } else if (++m_leftOut >= mostLeftOut ||
               (outcome.failure == StreamFailure::NoAnswer && !m_client.wasSilent())) {
        endRun(outcome.failure);
    } else {
        log(HlsMsgFailure, "segment " + std::to_string(segment.sequence) + " is left out");
        m_resetMark = true;
    }
}

void Downloader::changeVariant(const Loaded &list, const Segment &done)
{
    const Variant *best = m_variants.best(m_variant.uri);
    const double end = done.start + done.duration;
    // With little left in the queue, going down to a lower bit rate doesn't wait for a fitting
    // place and accepts some repetition.
    const bool isUrgent = best && best->bandwidth < m_variant.bandwidth && m_queue.isLow();
    if (!best || best->uri == m_variant.uri || (list.ended && &done == &list.segments.back()) ||
        (end < m_changeFrom && !isUrgent))
        return;
    // loadBestVariant() replaces both on success; they are put back below when the change has to
    // wait for m_changeFrom or a seek has come.
    const auto before = std::pair(m_variant, m_playlistUrl);
    const LoadedPointer other = loadBestVariant();
    if (other->failure != StreamFailure::None)
        return;

    // Live variants share their numbers, finished ones only their times.
    m_changeFrom = list.ended ? bestChange(list, done, *other) : end;
    // The slack finds the segment that begins at about this end: when one ends at 30 and the other
    // list's next begins at 30.1, that next one is taken and not its predecessor.
    const int64_t next = list.ended ? other->segmentAt(end + slack).sequence : done.sequence + 1;
    if ((end >= m_changeFrom || isUrgent) && goOn(other, next))
        m_resetMark = true;
    else
        std::tie(m_variant, m_playlistUrl) = before;
}

void Downloader::followLivePlaylist(const Loaded &list, bool isNeeded)
{
    m_queue.rest(m_run, m_reloadDue - Clock::now());
    const Clock::time_point asked = Clock::now();
    const LoadedPointer fresh = load(m_playlistUrl);
    const bool loaded = fresh->failure == StreamFailure::None;
    const int64_t last = loaded ? fresh->segments.back().sequence : list.segments.back().sequence;
    const bool hasGrown = last > list.segments.back().sequence;
    // A little back is a stale copy from some cache; far back, a sender that has started again.
    const bool hasRestarted = last < list.segments.front().sequence - 1;
    if (!m_queue.isCurrent(m_run))
        return;
    // Where the answer takes long, there has to be time for the segments that it lists.
    const auto interval = std::max(toTime(list.targetDuration / (hasGrown ? 1 : 2)), 100ms);
    // A list with a target of 6 is due 6 seconds after the request if it has grown, else after 3.
    // If the answer to a grown one took 5 seconds, it is due 3 seconds after that answer, 8 after
    // the request.
    m_reloadDue = std::max(asked + interval, Clock::now() + interval / 2);

    if (hasGrown || hasRestarted || (loaded && fresh->ended)) {
        m_lastGrowth = asked;
        std::unique_lock lock(m_mutex);
        const int64_t wanted = m_next;
        lock.unlock();
        // The wanted segment may have dropped out at the front while the worker was behind; then
        // it joins again near the end, and the mark tells the queue of the gap.
        const bool isGone = hasRestarted || wanted < fresh->segments.front().sequence;
        m_resetMark |= isGone;
        goOn(fresh, isGone ? livePoint(*fresh).sequence : wanted);
    } else if (isNeeded && m_queue.isLow() &&
               Clock::now() - m_lastGrowth > 10s + toTime(4 * list.targetDuration)) {
        // With a target duration of 6 seconds, this point comes after more than 34 seconds without
        // growth.
        log(HlsMsgFailure, "the live playlist has stopped growing");
        endRun(loaded ? StreamFailure::BrokenOff : fresh->failure);
    }
}

bool Downloader::goOn(const LoadedPointer &list, int64_t sequence)
{
    const std::lock_guard lock(m_mutex);
    // The check holds until the unlock, since seek() needs the same lock to start a new run.
    // Without it, m_next could overwrite the position just sought.
    if (!m_queue.isCurrent(m_run))
        return false;
    if (list)
        m_playlist = list;
    m_next = sequence;
    return true;
}

/// Returns at the next seek.
void Downloader::endRun(StreamFailure failure)
{
    log(HlsMsgEndOfData,
        failure == StreamFailure::None ? "all segments are downloaded" : "the download is given up");
    m_queue.end(m_run, failure);
    // rest() can return while the run is still current, after its hour at the latest, hence the
    // loop.
    while (m_queue.isCurrent(m_run))
        m_queue.rest(m_run, 1h);
}

std::shared_ptr<const Playlist> Downloader::playlist() const
{
    const std::lock_guard lock(m_mutex);
    return m_playlist;
}

// Needs an open playlist. The wake comes after restart(), so that the transfer it rouses already
// finds its run overtaken.
void Downloader::seek(double seconds)
{
    const std::lock_guard lock(m_mutex);
    const Segment &segment = m_playlist->segmentAt(seconds);
    m_next = segment.sequence;
    m_startOfRun = segment.start;
    m_queue.restart();
    m_client.wake();
}

double Downloader::startOfRun() const
{
    const std::lock_guard lock(m_mutex);
    return m_startOfRun;
}

} // namespace velmo::hls

// Opening and closing an item.

#include "playernexus.h"

#include <basekit/logger.h>

namespace velmo {

namespace {

/// 0 when the item asks for a place that the media does not have.
qint64 startPosition(const MediaItem &item, qint64 duration)
{
    // A position other than 0 wins over the share, which is a fraction: 0.25 of a duration of
    // 200000 gives 50000. A position of 250000 lies beyond that duration and gives 0, as does any
    // position when the duration is 0.
    const double start =
        item.startPosition() != 0 ? item.startPosition() : double(item.startPositionPCNT()) * duration;
    return start > 0 && start <= duration ? qint64(start) : 0;
}

} // namespace

const PlayerNexus::Failure PlayerNexus::undecodable{MediaError::FormatError, "no track can be decoded",
                                                    MediaError::UnsupportedFormat};

PlayerNexus::PlayerNexus()
{
    // With the timer as the context, monitor runs on the timer's thread, which the next line makes
    // the player's.
    connect(&m_monitorTimer, &QTimer::timeout, &m_monitorTimer, [this] { monitor(); });
    m_monitorTimer.moveToThread(playerThread());
}

PlayerNexus::~PlayerNexus()
{
    shutDown();
}

void PlayerNexus::onMediaChanged(const MediaItem &requested)
{
    logDebug() << "URL:" << requested.url();
    if (m_path)
        stopAndClose(); // It has finished loading while this request was on its way.
    // A copy, because opening may change the item; beginPlaying then reads the changed one.
    MediaItem item(requested);
    init(item);
    setLoading();
    m_suppressErrors = item.suppressErrors();
    m_pendingSeek.reset();
    m_played = 0;
    m_clock = {};
    m_bufferingRule = BufferingRule();
    m_secondsInSilence = 0;
    m_statusText = {};

    std::optional<Failure> failure = nexusOpen(item);
    // A stop asked for during opening turns success, or any other failure, into a cancel. A
    // failure that already is a cancel keeps its own message.
    if (stopRequested() && (!failure || failure->code != MediaError::OpenCanceled))
        failure = Failure{MediaError::OpenCanceled, "player input stopped while open"};
    if (failure)
        fail(*failure);
    else
        beginPlaying(item);
}

// Empty means success. After a failure, whatever was opened so far stays open until onMediaChanged
// calls fail, which closes it.
std::optional<PlayerNexus::Failure> PlayerNexus::nexusOpen(MediaItem &item)
{
    const auto [result, cause] = createAndOpenPlayerInput(item);
    if (result == MediaOpenResult::OpenAborted) {
        logError() << "createAndOpenPlayerInput open canceled";
        // fail hands this flag on to handleError, so that a cancelled opening is treated as a
        // suppressed error.
        m_suppressErrors = true;
        return Failure{MediaError::OpenCanceled, "createPlayerInput canceled"};
    }
    if (result != MediaOpenResult::OpenSuccess) {
        logError() << "createAndOpenPlayerInput failed. openResult" << int(result);
        return Failure{MediaError::FormatError, "createPlayerInput failed", cause};
    }
    showItem(item);
    // Has to come before openChip, which asks hasVideo when it sets up the feed.
    selectDefaultTracks();
    // The path keeps a reference to the input and picks its feed at once, so the input must be
    // open by now.
    m_path.emplace(*playerInput(), m_decoders);
    return openChip();
}

std::optional<PlayerNexus::Failure> PlayerNexus::openChip()
{
    const PlayerInput &input = *playerInput();
    setBuffering(input.isRemote());

    // Polled while waiting for a decoder, so a stop needn't sit out the whole wait.
    const auto giveUp = [this] { return stopRequested(); };
    if (!m_decoders.acquireVideo(giveUp))
        return Failure{MediaError::SystemError, "openNexusVideo failed"};
    if (!m_decoders.acquireAudio(giveUp))
        return Failure{MediaError::SystemError, "openNexusAudio failed"};
    if (!m_path->initSTCChannel())
        return Failure{MediaError::SystemError, "initSTCChannel failed"};
    if (!m_path->openFeed(hasVideo(), {endOfStreamCallback, this}))
        return Failure{MediaError::SystemError, "configNexus failed"};
    if (!nexusOpenPIDChannels())
        return Failure{MediaError::SystemError, "updateNexusPIDs failed"};
    setDuration(input.duration());

    // The decoders start before the feed, so they are ready when the first data arrives. The check
    // below comes after this call because it asks which tracks are left.
    startDecoders();
    // With no track that the chip can decode, a file would stand at its beginning for ever.
    if (!hasVideo() && !hasAudio() && !input.isLive())
        return undecodable;
    if (m_path->feed().start())
        return std::nullopt;
    // A stopped input can also make the start fail; that is a cancel and not an error of the
    // system.
    return input.isStopped() ? Failure{MediaError::OpenCanceled, "player input stopped while open"}
                             : Failure{MediaError::SystemError, "nexus start failed"};
}

void PlayerNexus::beginPlaying(const MediaItem &item)
{
    const PlayerInput &input = *playerInput();
    const qint64 start = input.isSeekable() ? startPosition(item, input.duration()) : 0;

    // Ties the known first time stamp to position 0. Feeds without one, such as the parser band,
    // leave the clock empty here.
    if (const std::optional<uint32_t> pts = m_path->feed().firstPts())
        m_clock.set(*pts, 0);
    if (start != 0) {
        logInfo() << "Seek before play: Duration:" << input.duration() << "Start Pos:" << start << "Start %"
                  << item.startPositionPCNT() * 100;
        setPosition(start);
    }

    setSeekable(input.isSeekable());
    setPauseable(input.isPauseable());
    setLoaded(item.autoPlay());
    // Once a second for live inputs, ten times a second for the others.
    m_monitorTimer.start(input.isLive() ? 1000 : 100);
}

void PlayerNexus::stopAndClose(bool endOfStream)
{
    m_monitorTimer.stop();
    // The path's destructor stops the decoders and closes the input through references, so it has
    // to run before the input is deleted and the decoders are released.
    m_path.reset();
    // Takes back an end of stream that is queued but has not had its turn.
    m_playedOut = false;
    deletePlayerInput();
    m_decoders.release();
    setClosed(endOfStream);
}

void PlayerNexus::fail(const Failure &failure)
{
    // Closes first, so the error is reported when the chip and the input are already free.
    stopAndClose();
    handleError(failure.code, failure.message, m_suppressErrors || stopRequested(), failure.cause);
}

void PlayerNexus::onEndOfStream()
{
    if (updateSeekable())
        return;
    const ChipStatus status = readChipStatus();
    // A status that is absent counts as nothing decoded.
    const bool gotAnyPacket = (status.video && status.video->numBytesDecoded > 0) ||
                              (status.audio && status.audio->numBytesDecoded > 0);
    const PlayerInput &input = *playerInput();
    const MediaError::Cause cause = playerInput()->failureCause();
    // What was counted on may have been too much.
    const bool isPlayedThrough =
        input.endsEarly() && input.duration() != 0 && qint64(position()) + 1000 >= input.duration();
    // The order decides which failure is told: a broken network first, then a read error, then a
    // stream of which nothing was decoded. For an input that ends early, with a duration of 60000,
    // a position of 59200 is within 1000 of the end, so the first two no longer count as failures.
    // At 58000 they do.
    if (cause != MediaError::UnknownCause && !isPlayedThrough)
        fail({MediaError::NetworkError, "the stream broke off", cause});
    else if (m_path->feed().hasFailed() && !isPlayedThrough)
        fail({MediaError::ResourceError, "the file can't be read any more"});
    else if (!gotAnyPacket && position() == 0)
        fail(undecodable);
    else if (checkDecoders(status))
        stopAndClose(true);
}

// Only raises the flag and queues the work. Closing here would tear down the playback from within
// its own callback.
void PlayerNexus::endOfStreamCallback(void *context, int)
{
    // The flag tells whether it still holds when its turn comes: a seek or a close takes it back.
    auto *player = static_cast<PlayerNexus *>(context);
    // Set before the task is queued, or the task could run first, find it false and lose the end
    // of the stream.
    player->m_playedOut = true;
    player->schedule([player] {
        if (player->m_playedOut)
            player->onEndOfStream();
    });
}

} // namespace velmo

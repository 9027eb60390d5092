// How the player opens its input and chooses among the tracks.

#include "mediaplayerbase.h"

#include "application.h"
#include "settings/localsettings.h"
#include "video/inputs/playerinputfactory.h"

#include <basekit/logger.h>

#include <algorithm>

namespace velmo {

namespace {

/// Leaves only the tracks that fit, if any do.
template <typename Fits>
void narrow(MediaTracks &tracks, Fits fits)
{
    // Tracks that fit move to the front and both groups keep their order, so later choices of the
    // first match still follow the input's order. If none fits, the list stays whole: tracks 1, 2,
    // 3 with only 2 failing become 1, 3, but with all failing remain 1, 2, 3.
    const auto rest = std::stable_partition(tracks.begin(), tracks.end(), fits);
    if (rest != tracks.begin())
        tracks.erase(rest, tracks.end());
}

/// English if there is any, else the first; one without a codec only where no other is left. Only live TV
/// knows a preference, and only for Spanish.
int preferredAudioTrack(MediaTracks tracks, bool liveTv, const std::optional<MediaTrackInfo> &heard)
{
    // This comes before the codec filter, so a track that is already heard is kept even if its
    // codec is 0.
    if (heard && tracks.contains(*heard))
        return heard->id;
    narrow(tracks, [](const MediaTrackInfo &track) { return track.codec != 0; });

    // The order of this list is the order of preference, and each prepend outranks what is there.
    // With Spanish set for live TV and a German track heard before, it becomes the heard language,
    // "spa", "eng".
    QStringList languages{"eng"};
    if (liveTv && Application::instance()->localSettings()->getLivetvAudioChannel() == QLocale::Spanish)
        languages.prepend("spa");
    if (heard)
        languages.prepend(heard->lang);
    // Languages form the outer loop, so a preferred language wins even if its track stands last.
    for (const QString &language : qAsConst(languages)) {
        for (const MediaTrackInfo &track : qAsConst(tracks)) {
            if (track.lang == language)
                return track.id;
        }
    }
    if (!tracks.isEmpty())
        return tracks.first().id;
    logWarning() << "no audio tracks were found";
    return MediaTrackInfo::NoTrack;
}

/// A live programme names the PID 0 when it has no picture, or as long as its map is not scanned.
int defaultVideoTrack(const MediaTracks &tracks, bool liveTv)
{
    for (const MediaTrackInfo &track : tracks) {
        if (track.id != 0 || !liveTv)
            return track.id;
    }
    logWarning() << "no video tracks were found";
    return MediaTrackInfo::NoTrack;
}

} // namespace

std::unique_ptr<PlayerInput> MediaPlayerBase::createPlayerInput(const MediaItem &item)
{
    return PlayerInputFactory::createPlayerInput(item);
}

MediaPlayerBase::Opened MediaPlayerBase::createAndOpenPlayerInput(MediaItem &item)
{
    if (item.url().isEmpty()) {
        logError() << "url is empty";
        return {MediaOpenResult::OpenFailed, MediaError::MissingOrDamaged};
    }
    // An open input is left untouched here; the caller has to remove it with deletePlayerInput()
    // first.
    if (m_playerInput) {
        logError() << "Trying to open a new player input while previous is still opened";
        return {MediaOpenResult::OpenFailed};
    }

    // Opening may rewrite the item's URL. Even a successful open is then repeated, so that
    // createPlayerInput() chooses again from the changed item. The second result is final: another
    // redirect ends in the failure path below.
    const QUrl oldUrl = item.url();
    MediaOpenResult::OpenResult result = openPlayerInput(item);
    if (item.url() != oldUrl || result == MediaOpenResult::OpenRedirect) {
        logDebug() << "URL redirected:"
                   << "old:" << oldUrl << "new:" << item.url();
        deletePlayerInput();
        result = openPlayerInput(item);
    }
    if (result == MediaOpenResult::OpenSuccess)
        return {result};

    logError() << "createAndOpenPlayerInput failed";
    // The cause must be read before deletePlayerInput() drops the input that knows it. Having no
    // input here means that createPlayerInput() returned none for the item.
    const MediaError::Cause cause =
        m_playerInput ? m_playerInput->failureCause() : MediaError::UnsupportedFormat;
    deletePlayerInput();
    return {result, cause != MediaError::UnknownCause ? cause : MediaError::MissingOrDamaged};
}

MediaOpenResult::OpenResult MediaPlayerBase::openPlayerInput(MediaItem &item)
{
    // Creation happens outside the lock, so a thread that wants to cancel does not wait for it.
    // The raw pointer stays valid below because only the player's thread replaces the input.
    std::unique_ptr<PlayerInput> created = createPlayerInput(item);
    PlayerInput *input = created.get();
    if (!input)
        return MediaOpenResult::OpenFailed;
    {
        // The pointer is set before stopRequested() is asked. A stop that came too early to find
        // the input is thus noticed by that check, and a later one can cancel the input.
        const std::lock_guard lock(m_inputMutex);
        m_playerInput = std::move(created);
    }
    // From here on stop() finds the input to cancel it.
    if (stopRequested())
        return MediaOpenResult::OpenAborted;

    // Connected before open(), so that what the input reports while opening is not lost. With
    // m_reactions as context, the slots run on the player's thread.
    connect(input, &PlayerInput::debugInfo, &m_reactions,
            [this](const QString &text) { setDebugInfo(text); });
    connect(input, &PlayerInput::audioTracksChanged, &m_reactions, [this] {
        reportTracks();
        // Posting inside update() ties the signal to the session: if the report is outdated, the
        // signal is dropped too.
        update([this] { m_signals.post([this] { emit audioTracksChanged(); }); });
    });
    if (input->isLive())
        setMediaType(MediaType::LiveTv);

    const MediaOpenResult::OpenResult result = input->open(item);
    if (result != MediaOpenResult::OpenSuccess) {
        logError() << "player open input failed";
        return result;
    }
    // Live input has its type already and may have no tracks yet. Other input is judged by its
    // tracks, where a picture outranks sound: a film with both is Video.
    if (!input->isLive()) {
        if (input->tracks().isEmpty()) {
            logError() << "tracksNumber is 0";
            return MediaOpenResult::OpenNoMedia;
        }
        if (!input->getVideoTracks().isEmpty())
            setMediaType(MediaType::Video);
        else if (!input->getAudioTracks().isEmpty())
            setMediaType(MediaType::Music);
    }

    // Connected only after a successful open, so changes during opening cause no reaction.
    // schedule() queues them, which keeps them from running inside another reaction.
    connect(input, &PlayerInput::programChanged, &m_reactions,
            [this](uint program) { schedule([this, program] { onProgramChanged(program); }); });
    connect(input, &PlayerInput::inputIdChanged, &m_reactions,
            [this](int id) { schedule([this, id] { onInputIdChanged(id); }); });
    return MediaOpenResult::OpenSuccess;
}

void MediaPlayerBase::deletePlayerInput()
{
    // The input is moved out under the lock but destroyed after it is released, at the end of this
    // function, so a slow destructor cannot hold up a thread that wants to cancel.
    std::unique_ptr<PlayerInput> input;
    {
        const std::lock_guard lock(m_inputMutex);
        input = std::move(m_playerInput);
    }
    if (input)
        input->disconnect();
    // With the pointer now null, this empties the recorded tracks and sets the kind to None.
    reportTracks();
}

void MediaPlayerBase::cancelLoading()
{
    logDebug() << "stopping media while loading";
    if (m_playerInput)
        m_playerInput->cancel();
}

bool MediaPlayerBase::hlsSeekChapter(const QString &chapterStartTime)
{
    // The kind comes from the record, since a caller on another thread must not touch the input
    // itself. The result true means only that the seek was queued; the input may be gone when it
    // runs.
    if (read(m_inputKind) != PlayerInput::Kind::Hls) {
        logWarning() << "unsuppoted operation";
        return false;
    }
    schedule([this, chapterStartTime] {
        if (m_playerInput)
            m_playerInput->seekChapter(chapterStartTime);
    });
    return true;
}

void MediaPlayerBase::reportTracks()
{
    // The input is asked before the lock is taken, and both values are stored in one edit, so
    // readers never see tracks of one input with the kind of another.
    const MediaTracks tracks = m_playerInput ? m_playerInput->tracks() : MediaTracks();
    const PlayerInput::Kind kind = m_playerInput ? m_playerInput->kind() : PlayerInput::Kind::None;
    update([&] {
        m_tracks = tracks;
        m_inputKind = kind;
    });
}

// Needs an open input and the video track already stored. Without a picture, the tracks of all
// programmes remain candidates.
int MediaPlayerBase::defaultAudioTrack(const std::optional<MediaTrackInfo> &heard) const
{
    MediaTracks tracks = m_playerInput->getAudioTracks();
    // The recording of a whole broadcast channel has other programmes' sound too.
    if (const auto picture = m_playerInput->getTrackInfo(videoTrack()))
        narrow(tracks, [&](const MediaTrackInfo &track) { return track.program == picture->program; });
    return preferredAudioTrack(tracks, m_playerInput->isLive(), heard);
}

void MediaPlayerBase::selectDefaultTracks(const std::optional<MediaTrackInfo> &heard)
{
    const int video = defaultVideoTrack(m_playerInput->getVideoTracks(), m_playerInput->isLive());
    // Stored ahead of the rest because defaultAudioTrack() reads videoTrack() to find the
    // programme.
    update([&] { m_videoTrack = video; });
    const int audio = defaultAudioTrack(heard);
    reportTracks();
    update([&] {
        m_audioTrack = audio;
        m_hasVideo = video != MediaTrackInfo::NoTrack;
        m_hasAudio = audio != MediaTrackInfo::NoTrack;
    });
}

MediaTracks MediaPlayerBase::audioTracks() const
{
    return tracksOfType(read(m_tracks), MediaTrackType::TRACK_TYPE_AUDIO);
}

void MediaPlayerBase::setAudioTrack(int id)
{
    chooseTrack(m_audioTrack, id, MediaTrackType::TRACK_TYPE_AUDIO, &MediaPlayerBase::onAudioTrackIdChanged);
}

void MediaPlayerBase::setVideoTrack(int id)
{
    chooseTrack(m_videoTrack, id, MediaTrackType::TRACK_TYPE_VIDEO, &MediaPlayerBase::onVideoTrackIdChanged);
}

void MediaPlayerBase::chooseTrack(int &current, int id, MediaTrackType::Type type,
                                  void (MediaPlayerBase::*reaction)())
{
    bool known = true;
    bool fits = true;
    // Check and change share one lock, so the tracks cannot be replaced in between. Both flags
    // start as true, so nothing is logged if the id is already current or the edit is dropped.
    update([&] {
        if (id == current)
            return;
        const int index = indexOfTrack(m_tracks, id);
        known = index >= 0;
        fits = known && m_tracks.at(index).type == type;
        if (!fits)
            return;
        current = id;
        queueReaction([this, reaction] { (this->*reaction)(); });
    });
    if (!known)
        logError() << "invalid track info for track id" << id;
    else if (!fits)
        logError() << "track id" << id
                   << (type == MediaTrackType::TRACK_TYPE_AUDIO ? "is not an audio track"
                                                                : "is not a video track");
}

void MediaPlayerBase::cycleAudioTrack(int step)
{
    const MediaTracks tracks = audioTracks();
    const int index = indexOfTrack(tracks, audioTrack());
    // Adding the size keeps the index from going negative: from the first of three tracks, a step
    // of -1 gives (0 - 1 + 3) % 3 = 2, the last. An empty list has no index and never reaches the
    // division.
    if (index >= 0)
        setAudioTrack(tracks[(index + step + tracks.size()) % tracks.size()].id);
}

} // namespace velmo

/*
 * Lets controllers on the network play films, music and pictures on the box. The kit's callbacks
 * queue their commands on m_commands, where mmiOnMediaStateChanged() passes them to the player or
 * the picture playlist. The other way, signals of both lead to report() or fail(), which tell the
 * controller. m_showing says how far the current medium has got, so that signals which aren't the
 * renderer's concern are ignored. m_queuedStates holds reports back while a newer command waits.
 */
#include "dlnarenderer.h"

#include "application.h"
#include "local/localmedia.h"
#include "mainwindow.h"
#include "networkurl.h"
#include "video/mediaplayermanager.h"
#include "video/playlist.h"

#include <basekit/logger.h>
#include <basekit/xmlutils.h>
#include <bdlna/didl.h>

namespace velmo {

namespace {

/// Of an element that may have attributes, or occur several times.
QString textOf(const QVariant &element)
{
    // Of several elements the first one counts; an empty list ends as an empty text.
    if (element.type() == QVariant::List)
        return textOf(element.toList().value(0));
    return element.type() == QVariant::Map ? element.toMap().value("__text").toString() : element.toString();
}

// Works without metadata too: the tags are then empty, and the item has little more than its
// address.
MediaItem itemOf(const QUrl &url, const QString &metadata)
{
    const QVariantMap tags =
        metadata.isEmpty() ? QVariantMap() : XmlUtils::toVariant(metadata).toMap().value("item").toMap();
    MediaItem item;
    item.setUrl(url);
    // onMediaStatusChanged() recognises the renderer's own medium by this.
    item.setSourceType(LocalSource::SOURCE_TYPE_DMR);
    if (tags.contains("dc_title"))
        item.setTitle(textOf(tags["dc_title"]));
    item.setArtist(textOf(tags["upnp_artist"]));
    item.setAlbum(textOf(tags["upnp_album"]));
    item.setIconUrl(networkUrl(textOf(tags["upnp_albumArtURI"])));

    BDlna_ProtocolInfo info;
    BDlna_Didl_ParseProtocolInfo(tags["res"].toMap().value("_protocolInfo").toString().toUtf8(), &info);
    item.setContentType(info.contentFormat.c_str());
    // The controller decides: setPaused() starts or pauses the player once the medium is loaded.
    item.setAutoPlay(false);
    return item;
}

void takeOverScreen()
{
    if (MainWindow *window = Application::instance()->mainWindow())
        window->stopScreenSaver();
    Application::instance()->goHome(true);
}

} // namespace

DlnaRenderer::DlnaRenderer(const BUPnPDeviceInfo &deviceInfo)
    : m_player(*Application::instance()->mediaPlayerManager())
{
    connect(&m_player, &MediaPlayerManager::mediaStatusChanged, this, &DlnaRenderer::onMediaStatusChanged);
    connect(&m_player, &MediaPlayerManager::errorChanged, this, &DlnaRenderer::onError);
    connect(&m_player, &MediaPlayerManager::pausedChanged, this, &DlnaRenderer::onPausedChanged);
    // Shares the slot with pausedChanged because the reported state depends on both.
    connect(&m_player, &MediaPlayerManager::bufferingChanged, this, &DlnaRenderer::onPausedChanged);
    connect(Application::instance()->picturePlaylist(), &Playlist::currentIndexChanged, this,
            &DlnaRenderer::onPictureChanged);

    // Comes first, since the renderer's settings need its handle.
    createMediaInterface();
    BDlna_DmrSettings settings;
    BDlna_Dmr_GetDefaultSettings(&settings);
    settings.deviceInfo = deviceInfo;
    settings.mmi = m_mmiHandle;
    settings.dial = true;
    settings.folder = Application::instance()->tempDirectory().toStdString() + "/renderer";
    m_dmrHandle = BDlna_Dmr_Create(&settings);
}

DlnaRenderer::~DlnaRenderer()
{
    // The renderer goes before the media interface that it was given.
    BDlna_Dmr_Stop(m_dmrHandle);
    BDlna_Dmr_Destroy(m_dmrHandle);
    BDlna_Mmi_Destroy(m_mmiHandle);
    stopPlayback();
}

void DlnaRenderer::createMediaInterface()
{
    static constexpr auto self = [](void *context) { return static_cast<DlnaRenderer *>(context); };
    BDlna_MmiSettings settings;
    BDlna_Mmi_GetDefaultSettings(&settings);
    settings.context = this;
    settings.stateChanged = [](BDlna_Mmi *, void *context, BDlna_MediaState state) {
        // On this thread it is only the echo of report().
        if (!self(context)->m_commands.isCurrentThread())
            self(context)->queueStateChange(state);
    };
    // A new picture replaces the last at once; anything else waits for Play.
    settings.uriChanged = [](BDlna_Mmi *mmi, void *context, const char *) {
        if (BDlna_Mmi_ItemIsImage(mmi) && BDlna_Mmi_GetState(mmi) != BDlna_MediaState_eStopped)
            self(context)->queueStateChange(BDlna_MediaState_eTransitioning);
    };
    // Answered within the call, because the kit wants the structure filled on return. Seeking goes
    // through the same queue as the commands and so keeps its place among them.
    settings.playbackOps.status = [](void *context, BDlna_MediaStatus *status) {
        self(context)->bmediaOnGetStatus(status);
    };
    settings.playbackOps.seek = [](void *context, int seconds) {
        self(context)->m_commands.post([=] { self(context)->bmediaOnSeek(seconds); });
    };
    m_mmiHandle = BDlna_Mmi_Create(&settings);
}

void DlnaRenderer::queueStateChange(BDlna_MediaState state)
{
    // Taken now and not in the task, since a controller may have set the next medium by the time
    // the task runs.
    const Medium medium{networkUrl(BDlna_Mmi_GetUri(m_mmiHandle).c_str()),
                        BDlna_Mmi_GetMetadata(m_mmiHandle).c_str(), BDlna_Mmi_ItemIsImage(m_mmiHandle)};
    ++m_queuedStates;
    m_commands.post([this, state, medium] {
        --m_queuedStates;
        mmiOnMediaStateChanged(state, medium);
    });
}

void DlnaRenderer::bmediaOnGetStatus(BDlna_MediaStatus *status) const
{
    // Leaves the kit's own values in place when nothing is open.
    if (!m_player.opened())
        return;
    status->state = m_player.paused() ? BDlna_MediaState_ePaused : BDlna_MediaState_ePlaying;
    status->position = m_player.position();
    status->duration = m_player.duration();
}

void DlnaRenderer::mmiOnMediaStateChanged(BDlna_MediaState state, const Medium &medium)
{
    logInfo() << "received state" << int(state);
    switch (state) {
    case BDlna_MediaState_eTransitioning:
        if (medium.url.isEmpty()) {
            logError() << "a controller's address does not lead to the network, ignoring it";
            stopPlayback();
            fail();
        } else if (medium.isImage) {
            showPicture(medium);
        } else {
            startPlayback(medium);
        }
        break;
    case BDlna_MediaState_ePlaying:
    case BDlna_MediaState_ePaused:
        setPaused(state == BDlna_MediaState_ePaused);
        break;
    case BDlna_MediaState_eStopped:
        // A picture stays, since controllers send Stop between two of them.
        stopPlayback();
        // stopPlayback() does nothing when the renderer doesn't hold the player, so this stops it
        // in that case too.
        if (!medium.isImage)
            m_player.stop();
        report(state);
        break;
    case BDlna_MediaState_eNoMediaPresent:
        break;
    }
}

void DlnaRenderer::startPlayback(const Medium &medium)
{
    logInfo() << "going to play" << medium.url;
    // Cleared before the player is stopped, so that the end of the old medium isn't reported as
    // the end of the new one. A pause or seek meant for the old one is dropped as well.
    m_showing = Showing::Nothing;
    m_startPaused = false;
    m_startSeconds.reset();
    takeOverScreen();
    m_player.stop();
    // A quick player tells the outcome before the call returns.
    m_showing = Showing::Requested;
    report(BDlna_MediaState_eTransitioning);
    if (!m_player.openMedia(itemOf(medium.url, medium.metadata)))
        fail();
}

// The value is kept for a medium that is still loading; onMediaStatusChanged() applies it. The
// comparison relies on the order in which Showing lists its values: with one before Picture there
// is nothing to pause, and the controller hears Stopped.
void DlnaRenderer::setPaused(bool paused)
{
    m_startPaused = paused;
    if (m_showing < Showing::Picture)
        end();
    else if (m_showing == Showing::Open && paused)
        m_player.pause();
    else if (m_showing == Showing::Open)
        m_player.play();
}

void DlnaRenderer::bmediaOnSeek(int seconds)
{
    if (m_showing == Showing::Open)
        m_player.setPosition(seconds * 1000ull);
    else
        m_startSeconds = seconds;
}

void DlnaRenderer::stopPlayback()
{
    if (!holdsPlayer())
        return;
    // Set before the call, so that the slots ignore the signals that stopping brings. The
    // destructor depends on it, as the media interface is gone by then.
    m_showing = Showing::Nothing;
    m_player.stop();
}

void DlnaRenderer::showPicture(const Medium &medium)
{
    // The same picture again is only confirmed to the controller, without building the playlist
    // anew.
    if (m_showing != Showing::Picture || m_picture != medium.url) {
        stopPlayback();
        // Changing the playlist can emit currentIndexChanged. onPictureChanged() would take that
        // for the picture's end, so Picture is set only after the last change.
        m_showing = Showing::Nothing;
        takeOverScreen();

        const LocalSourcePtr source = LocalSource::create();
        source->name = itemOf(medium.url, medium.metadata).title();
        source->url = m_picture = medium.url;
        source->virtualUrl = LocalMedia::buildVirtualUrl(source.get());
        Playlist *playlist = Application::instance()->picturePlaylist();
        playlist->clear();
        playlist->setSingleItem(true);
        playlist->append(source.get());
        playlist->setCurrentIndex(0);
        m_showing = Showing::Picture;
    }
    report(BDlna_MediaState_ePlaying);
}

void DlnaRenderer::onMediaStatusChanged(int status)
{
    // An error counts only directly after the end; with the next status that time is over.
    if (m_showing == Showing::Closed)
        m_showing = Showing::Nothing;
    // The player clears its status before it begins to load.
    if (!holdsPlayer() || (m_showing == Showing::Requested && status == MediaStatus::NoMedia))
        return;
    if (status == MediaStatus::LoadingMedia) {
        m_showing = Showing::Opening;
        return;
    }
    // Any other status means the end, and so does a loaded medium that isn't the renderer's.
    if (status != MediaStatus::LoadedMedia ||
        m_player.mediaItem()->sourceType() != LocalSource::SOURCE_TYPE_DMR)
        return end();

    // Must come first, since seeking and pausing reach the player only in this state.
    m_showing = Showing::Open;
    if (m_startSeconds)
        bmediaOnSeek(*m_startSeconds);
    setPaused(m_startPaused);
    // Reports even when the player's pause state didn't change and it sent no signal.
    onPausedChanged();
}

void DlnaRenderer::onError()
{
    // The status has already led to end(), which reported Stopped; the error that follows turns
    // this into a failure.
    if (m_showing == Showing::Closed && !m_player.suppressErrors())
        fail();
}

void DlnaRenderer::onPausedChanged()
{
    // The player also pauses while it waits for the stream.
    if (m_showing == Showing::Open && m_player.opened())
        report(m_player.paused() && !m_player.buffering() ? BDlna_MediaState_ePaused
                                                          : BDlna_MediaState_ePlaying);
}

void DlnaRenderer::onPictureChanged()
{
    if (m_showing == Showing::Picture)
        end();
}

// Closed leaves room for an error that comes after the status, see onError(). That makes sense
// only if the renderer held the player.
void DlnaRenderer::end()
{
    m_showing = holdsPlayer() ? Showing::Closed : Showing::Nothing;
    report(BDlna_MediaState_eStopped);
}

void DlnaRenderer::fail()
{
    // Happens even when the report is held back.
    m_showing = Showing::Nothing;
    if (mayReport())
        BDlna_Mmi_ReportFailure(m_mmiHandle);
}

bool DlnaRenderer::mayReport() const
{
    // When Stop and Play are both queued, one command still waits while Stop is handled, so
    // Stopped is held back and the controller next hears Transitioning from startPlayback().
    // Without a medium in the kit there is nothing to report on.
    return m_queuedStates == 0 && BDlna_Mmi_GetState(m_mmiHandle) != BDlna_MediaState_eNoMediaPresent;
}

void DlnaRenderer::report(BDlna_MediaState state)
{
    if (mayReport())
        BDlna_Mmi_UpdateState(m_mmiHandle, state);
}

} // namespace velmo

/*
 * Keeps the transport state of each media interface and carries the controllers' commands to the
 * application. A command checks the state and stores the new one through updateState(), which
 * tells the renderer by way of the loop and the application by a callback. The public functions
 * look their handle up in a shared map first, so a stale one gives an error or default values.
 */
#include "mediainterface.h"

#include "core/didl.h"
#include "core/handle.h"
#include "core/loop.h"
#include "core/owners.h"

#include <map>
#include <utility>

using namespace velmo::bdlna;

namespace {

/// The interface stands still while it is read, and a medium also plays without.
constexpr size_t maxMetadataSize = 64 << 10;

// The handle serves only as a key here. The shared pointers keep an interface alive for a caller
// that has looked it up, even when it is erased meanwhile.
struct Handles {
    std::mutex mutex;
    std::map<BDlna_Mmi *, std::shared_ptr<MediaInterface>> interfaces;
};

// Never freed, so a thread that still runs while the process exits can look up handles.
Handles &handles = *new Handles;

/// As the first of these says that tells: the resource's format, the item's class, the address's ending.
bool isImage(const std::string &uri, const std::string &metadata)
{
    BDlna_Didl didl;
    std::string protocolInfo, upnpClass;
    if (!metadata.empty() && didl.append(metadata) && !didl.entries.empty()) {
        upnpClass = didl.entries[0].upnpClass.value_or("");
        // The first resource with a format counts until one with the very address of `uri`
        // replaces it: for resources A and B and the address of B, the format of A gives way to
        // that of B.
        for (const BDlna_Didl::Resource &resource : didl.entries[0].resources) {
            if (protocolInfo.empty() || resource.uri == uri)
                protocolInfo = resource.protocolInfo.value_or("");
        }
    }
    BDlna_ProtocolInfo info;
    BDlna_Didl_ParseProtocolInfo(protocolInfo.c_str(), &info);
    if (!info.contentFormat.empty())
        return info.isImage;
    // A class such as "object.item.imageItem.photo" contains its kind; only the image kind starts
    // with an "i".
    for (const char *kind : {"imageItem", "videoItem", "audioItem"}) {
        if (upnpClass.find(kind) != std::string::npos)
            return kind[0] == 'i';
    }
    // The ending must come before the query: "/a.JPG?w=2" matches, "/a?f=b.jpg" doesn't. As raw
    // bytes, an address that isn't valid UTF-8 can be matched too.
    return g_regex_match_simple("^[^?]*\\.(jpe?g|png|gif|bmp)(\\?|$)", uri.c_str(),
                                GRegexCompileFlags(G_REGEX_CASELESS | G_REGEX_RAW), G_REGEX_MATCH_DEFAULT);
}

MediaInterface::Transport transportOf(BDlna_Mmi *mmi)
{
    const auto interface = MediaInterface::of(mmi);
    return interface ? interface->transport() : MediaInterface::Transport();
}

// The lock on the map is released before the task runs, so the task may call the application.
// Success means only that the handle was found.
int with(BDlna_Mmi *mmi, const std::function<void(MediaInterface &)> &task)
{
    const auto interface = MediaInterface::of(mmi);
    if (!interface)
        return BDlna_Error_eInvalidHandle;
    task(*interface);
    return BDlna_Error_eSuccess;
}

} // namespace

std::shared_ptr<MediaInterface> MediaInterface::of(BDlna_Mmi *handle)
{
    const std::lock_guard lock(handles.mutex);
    const auto found = handles.interfaces.find(handle);
    return found == handles.interfaces.end() ? nullptr : found->second;
}

MediaInterface::MediaInterface(BDlna_Mmi *handle, const BDlna_MmiSettings &settings)
    : m_handle(handle), m_settings(settings)
{
}

MediaInterface::Transport MediaInterface::transport() const
{
    const std::lock_guard lock(m_mutex);
    return m_transport;
}

bool MediaInterface::isUnderWay() const
{
    const std::lock_guard lock(m_mutex);
    return m_transport.state != BDlna_MediaState_eNoMediaPresent &&
           m_transport.state != BDlna_MediaState_eStopped;
}

void MediaInterface::announce()
{
    // Carries the handle and not `this`, since the interface may be gone when the loop gets to it.
    // `changed` is empty while no renderer listens.
    loop::post([handle = m_handle] {
        if (const auto self = of(handle); self && self->changed)
            self->changed();
    });
}

void MediaInterface::updateState(BDlna_MediaState state, bool hasFailed)
{
    {
        // The lock ends before the callback below: an application that reads the state from there
        // would otherwise lock the same mutex twice.
        const std::lock_guard lock(m_mutex);
        m_transport.state = state;
        m_transport.hasFailed = hasFailed;
    }
    announce();
    if (m_settings.stateChanged)
        m_settings.stateChanged(m_handle, m_settings.context, state);
}

void MediaInterface::setUri(const std::string &uri, std::string metadata)
{
    // Dropped whole, as a document cut short wouldn't parse. The address alone then tells whether
    // it is an image.
    if (metadata.size() > maxMetadataSize)
        metadata.clear();
    Transport next{{}, uri, metadata, isImage(uri, metadata)};
    // An empty address takes the medium away, so playback is stopped first, while the old
    // transport is still in place.
    if (uri.empty())
        stop();
    {
        const std::lock_guard lock(m_mutex);
        // Read only now, under the lock, because stop() or another thread may have changed it. An
        // earlier failure is forgotten with the old medium.
        next.state = m_transport.state;
        m_transport = next;
    }
    if (uri.empty())
        return updateState(BDlna_MediaState_eNoMediaPresent);

    // While something plays, the state stays as it is, and this flag makes the next play() start
    // the new medium.
    m_hasNewUri = true;
    if (next.state == BDlna_MediaState_eNoMediaPresent)
        updateState(BDlna_MediaState_eStopped);
    else
        announce();
    if (m_settings.uriChanged)
        m_settings.uriChanged(m_handle, m_settings.context, uri.c_str());
}

bool MediaInterface::play()
{
    const Transport now = transport();
    if (now.state == BDlna_MediaState_eNoMediaPresent)
        return false;
    // Many controllers go on to the next title without a Stop.
    if (std::exchange(m_hasNewUri, false) || now.state == BDlna_MediaState_eStopped) {
        // With A playing, a new address B and a Play lead here once; a second Play finds the flag
        // cleared and the state Transitioning, and changes nothing.
        if (m_settings.preparePlayback)
            m_settings.preparePlayback(m_handle, m_settings.context, now.uri.c_str());
        // The state goes no further here; that playback has begun is for the application to
        // report.
        updateState(BDlna_MediaState_eTransitioning);
    } else if (now.state == BDlna_MediaState_ePaused) {
        if (m_settings.playbackOps.play)
            m_settings.playbackOps.play(m_settings.context);
        updateState(BDlna_MediaState_ePlaying);
    }
    return true;
}

bool MediaInterface::pause()
{
    if (!isUnderWay() || transport().isImage)
        return false;
    updateState(BDlna_MediaState_ePaused);
    return true;
}

void MediaInterface::stop()
{
    if (!isUnderWay())
        return;
    if (m_settings.playbackOps.stop)
        m_settings.playbackOps.stop(m_settings.context);
    updateState(BDlna_MediaState_eStopped);
}

bool MediaInterface::seek(int seconds)
{
    if (!isUnderWay() || transport().isImage || !m_settings.playbackOps.seek)
        return false;
    m_settings.playbackOps.seek(m_settings.context, seconds);
    return true;
}

BDlna_MediaStatus MediaInterface::status()
{
    // Stays at its defaults when nothing is under way or the application offers no status.
    BDlna_MediaStatus status;
    if (isUnderWay() && m_settings.playbackOps.status)
        m_settings.playbackOps.status(m_settings.context, &status);
    return status;
}

void BDlna_Mmi_GetDefaultSettings(BDlna_MmiSettings *settings)
{
    *settings = {};
}

BDlna_Mmi *BDlna_Mmi_Create(const BDlna_MmiSettings *settings)
{
    BDlna_Mmi *mmi = newHandle<BDlna_Mmi>();
    const std::lock_guard lock(handles.mutex);
    handles.interfaces[mmi] = std::make_shared<MediaInterface>(mmi, *settings);
    return mmi;
}

int BDlna_Mmi_GetSettings(BDlna_Mmi *mmi, BDlna_MmiSettings *settings)
{
    return with(mmi, [&](MediaInterface &interface) { *settings = interface.settings(); });
}

int BDlna_Mmi_PlaybackStop(BDlna_Mmi *mmi)
{
    int result = 0;
    // Commands belong on the kit's thread, hence the detour; updates of the state need none.
    loop::call([&] { result = with(mmi, &MediaInterface::stop); });
    return result;
}

void BDlna_Mmi_Destroy(BDlna_Mmi *mmi)
{
    // On the kit's thread this falls between two commands, not into one.
    loop::call([mmi] {
        const std::lock_guard lock(handles.mutex);
        handles.interfaces.erase(mmi);
    });
}

std::string BDlna_Mmi_GetUri(BDlna_Mmi *mmi)
{
    return transportOf(mmi).uri;
}

std::string BDlna_Mmi_GetMetadata(BDlna_Mmi *mmi)
{
    constexpr std::string_view endTag = "</item>";
    const std::string document = transportOf(mmi).metadata;
    const size_t start = document.find("<item");
    // Without a start tag the search begins at npos and finds nothing, so the result is empty.
    // With the item at 20 and its end tag at 50, 50 + 7 - 20 = 37 characters are cut out.
    const size_t end = document.find(endTag, start);
    return end == std::string::npos ? "" : document.substr(start, end + endTag.size() - start);
}

bool BDlna_Mmi_ItemIsImage(BDlna_Mmi *mmi)
{
    return transportOf(mmi).isImage;
}

BDlna_MediaState BDlna_Mmi_GetState(BDlna_Mmi *mmi)
{
    return transportOf(mmi).state;
}

int BDlna_Mmi_UpdateState(BDlna_Mmi *mmi, BDlna_MediaState state)
{
    return with(mmi, [&](MediaInterface &interface) { interface.updateState(state); });
}

int BDlna_Mmi_ReportFailure(BDlna_Mmi *mmi)
{
    // The next plain update of the state clears the failure again.
    return with(mmi,
                [](MediaInterface &interface) { interface.updateState(BDlna_MediaState_eStopped, true); });
}

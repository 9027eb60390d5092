// The caption player's life, and the way from the decoder's user data to the caption engine.

#include "dccplayer.h"

#include "settings/localsettings.h"
#include "video/nexus/nexusdecoders.h"

#include <basekit/logger.h>
#include <captions/userdata.h>
#include <nexus/videodecoder.h>

#include <cstring>

namespace velmo {

namespace {

constexpr std::chrono::milliseconds refreshPeriod(15);

// May return null, which is logged here, so callers just have to stop.
NEXUS_SimpleVideoDecoderHandle videoDecoder()
{
    const NEXUS_SimpleVideoDecoderHandle decoder = NexusDecoders::sharedVideo();
    if (!decoder)
        logError() << "invalid video decoder";
    return decoder;
}

/// Without a callback the capture goes off.
bool capture(NEXUS_SimpleVideoDecoderHandle decoder, const NEXUS_CallbackDesc &callback)
{
    // Starts from the decoder's present settings, so that nothing but the two user data fields
    // changes.
    NEXUS_VideoDecoderSettings settings;
    NEXUS_SimpleVideoDecoder_GetSettings(decoder, &settings);
    settings.userDataEnabled = callback.callback;
    settings.userDataReady = callback;
    return NEXUS_SimpleVideoDecoder_SetSettings(decoder, &settings) == NEXUS_SUCCESS;
}

} // namespace

// s_player points to one player at a time: a second one would take its place, and the end of
// either clears it.
DCCPlayer::DCCPlayer(LocalSettings &settings) : m_settings(settings)
{
    s_player = this;
}

DCCPlayer::~DCCPlayer()
{
    stop();
    s_player = nullptr;
}

void DCCPlayer::start()
{
    if (m_started)
        return;
    if (!openVideoData()) {
        logError() << "error starting video data capture";
        return;
    }
    // A failure undoes both steps, the capture as well as whatever part of the library was set up,
    // so that start() can be tried again.
    if (!initDCC()) {
        logError() << "error init dcc library";
        closeVideoData();
        closeDCC();
        return;
    }
    m_enabled = m_settings.getEnableLiveTVCC();

    // The timer is also the context object of the connections below, so their slots run on
    // m_thread and not on the sender's. It has no parent, because an object with one can't be
    // moved to another thread; the move takes the running timer along.
    m_refreshTimer = new QTimer;
    m_refreshTimer->start(refreshPeriod);
    m_refreshTimer->moveToThread(&m_thread);
    // Deleting the timer also drops the connections that have it as context, so the next start()
    // makes them anew without doubling them.
    connect(&m_thread, &QThread::finished, m_refreshTimer, &QObject::deleteLater);
    const auto on = [this](auto *sender, auto signal, auto slot) {
        connect(sender, signal, m_refreshTimer, slot);
    };
    on(this, &DCCPlayer::newUserDataSignal, [this] { onNewUserData(); });
    on(m_refreshTimer, &QTimer::timeout, [this] { refreshDCC(); });
    on(this, &DCCPlayer::channelChanged, [this] { onChannelChanged(); });
    on(&m_settings, &LocalSettings::enableLiveTVCCChanged, [this](bool to) { onEnbaleLiveTVCCChanged(to); });
    for (const auto changed : {&LocalSettings::service608CCChanged, &LocalSettings::service708CCChanged})
        on(&m_settings, changed, [this](int to) { onServiceLiveTVCCChanged(to); });
    on(&m_settings, &LocalSettings::textSizeCCChanged,
       [this](const QString &to) { onTextSizeCCChanged(to); });
    on(&m_settings, &LocalSettings::textColorCCChanged,
       [this](const QString &to) { onTextColorCCChanged(to); });
    on(&m_settings, &LocalSettings::backgroundColorCCChanged,
       [this](const QString &to) { onBackgroundColorCCChanged(to); });
    // Comes after the connections, so the thread finds them complete when its event loop begins.
    m_thread.start();
    m_started = true;
}

void DCCPlayer::stop()
{
    logDebug() << Q_FUNC_INFO;
    // A second call, such as the destructor's after an explicit stop(), ends here.
    if (!std::exchange(m_started, false))
        return;
    // The order matters: first the source of new data goes quiet, then the thread is woken and
    // awaited, and the engine that the thread uses is closed last.
    closeVideoData();
    // In case that the thread waits for a compositor that has gone.
    BKNI_SetEvent(m_flipEvent);
    m_thread.quit();
    m_thread.wait();
    m_enabled = false;
    closeDCC();
}

// Replaces the engine with one that is opened for the present m_dccType and service.
// openDCCEngine() locks m_mutex again, and decode() and onChannelChanged() already hold it when
// they come here, so the mutex has to be recursive.
void DCCPlayer::reset()
{
    const std::lock_guard lock(m_mutex);
    if (m_surfaceClient)
        NEXUS_SurfaceClient_Clear(m_surfaceClient);
    closeDCCEngine();
    openDCCEngine();
}

QString DCCPlayer::text() const
{
    // Keeps the engine from being replaced by a reset on the caption thread while its text is
    // read.
    const std::lock_guard lock(m_mutex);
    return QString::fromStdString(B_Dcc_GetText(m_dccEngine));
}

// The decoder's callback; the context is the player that openVideoData() passed. It does no more
// than emit a signal, so the reading and decoding happen on m_thread.
void DCCPlayer::userdata(void *context, int)
{
    if (context)
        emit static_cast<DCCPlayer *>(context)->newUserDataSignal();
    else
        logError() << "void userdata(void*, int)"
                   << "invalid context";
}

bool DCCPlayer::openVideoData()
{
    const NEXUS_SimpleVideoDecoderHandle decoder = videoDecoder();
    return decoder && capture(decoder, {userdata, this, 0});
}

bool DCCPlayer::closeVideoData()
{
    return capture(NexusDecoders::sharedVideo(), {});
}

void DCCPlayer::onNewUserData()
{
    // In small helpings, so that the captions of a backlog fit into the table.
    uint8_t records[512];
    // One signal may stand for several blocks of data, so this reads on until the buffer is empty
    // (0) or an error occurs (-1).
    for (int size; (size = readUserData(records, sizeof records)) > 0;)
        decode(records, unsigned(size));
}

int DCCPlayer::readUserData(uint8_t *destination, unsigned capacity)
{
    const NEXUS_SimpleVideoDecoderHandle decoder = videoDecoder();
    if (!decoder)
        return -1;
    unsigned size = 0;
    if (const NEXUS_Error rc =
            NEXUS_SimpleVideoDecoder_ReadUserDataBuffer(decoder, destination, capacity, &size)) {
        logError() << "NEXUS_SimpleVideoDecoder_ReadUserDataBuffer failed. rc" << int(rc);
        return -1;
    }
    return int(size);
}

// Fills m_ccEntries from the start and returns how many entries are in use; the caller must hold
// m_mutex. The data is a row of blocks, each with a header, a payload and perhaps padding. If the
// header took 16 bytes, a payload of 30 would need a blockSize of at least 46; with 48 the walk
// skips two bytes of padding.
unsigned DCCPlayer::readClosedCaption(const uint8_t *data, unsigned length)
{
    unsigned total = 0;
    bool found708 = false;
    for (NEXUS_UserDataHeader header; length > 0; data += header.blockSize, length -= header.blockSize) {
        // Copied, since a block needn't be aligned for the structure, and no further than the data
        // reaches. A header that was cut short is caught by the first test below, before its
        // fields are used.
        std::memcpy(&header, data, std::min<size_t>(length, sizeof header));
        if (length < sizeof header || header.blockSize > length ||
            header.blockSize < sizeof header + header.payloadSize) {
            logWarning() << "unable to process" << length << "bytes";
            break;
        }
        const BUDP_UserData userData{data + sizeof header, header.payloadSize, header.pts};
        // The parser reports how much it has consumed, which moves the offset to the next caption
        // packet of the payload.
        for (size_t offset = 0, consumed = 0; offset < userData.size; offset += consumed) {
            BUDP_DCCparse_ccdata pairs[BUDP_DCC_MAX_ENTRIES];
            uint8_t count = 0;
            if (BUDP_DCCparse_isr(&userData, offset, &consumed, &count, pairs) != 0)
                continue;
            for (int i = 0; i < count; ++i) {
                // Once the table is full the rest is dropped; this is why onNewUserData() reads in
                // small pieces.
                if (total == m_ccEntries.size()) {
                    logWarning() << "cc_count" << int(count) << "i" << i << "total" << total
                                 << "total entries" << total;
                    break;
                }
                const BUDP_DCCparse_ccdata &pair = pairs[i];
                // Set before validity is looked at, so even an invalid digital pair shows that the
                // channel carries 708 captions.
                found708 |= !pair.analog;
                // Invalid analog pairs are dropped here, while invalid digital ones are kept and
                // marked. An analog pair takes its type from its polarity, 0 or 1; a digital one
                // keeps its own.
                if (pair.valid || !pair.analog)
                    m_ccEntries[total++] = {uint16_t(pair.analog ? pair.polarity != 0 : pair.ccType),
                                            !pair.valid, pair.data1, pair.data2};
            }
        }
    }

    // The first 708 data switches the engine over, and onChannelChanged() is what switches it
    // back. It happens before decode() filters the entries, so the batch that brought the change
    // is already filtered for 708.
    if (found708 && m_dccType != B_Dcc_Type_e708) {
        logDebug() << "found 708 CC, reseting";
        m_dccType = B_Dcc_Type_e708;
        reset();
    }
    return total;
}

void DCCPlayer::decode(const uint8_t *data, unsigned length)
{
    const std::lock_guard lock(m_mutex);
    const unsigned entries = readClosedCaption(data, length);
    // As many rows as the table has entries, so the filtered triplets fit even if none is left
    // out.
    uint8_t triplets[std::tuple_size_v<decltype(m_ccEntries)>][3];
    unsigned count = 0;
    for (unsigned i = 0; i < entries; ++i) {
        const CcEntry &entry = m_ccEntries[i];
        // Lets through what the open engine understands: types 0 and 1 while it decodes 608, types
        // 2 and above while it decodes 708.
        if (!entry.invalid && (entry.ccType >= 2) == (m_dccType == B_Dcc_Type_e708)) {
            const uint8_t triplet[] = {uint8_t(entry.ccType), entry.data1, entry.data2};
            std::memcpy(triplets[count++], triplet, sizeof triplet);
        }
    }
    if (count > 0)
        process(reinterpret_cast<const uint8_t *>(triplets), count);
}

// Both callers hold m_mutex, so the engine can't be replaced during the call.
void DCCPlayer::process(const uint8_t *triplets, unsigned count)
{
    if (B_Dcc_Process(m_dccEngine, triplets, count) != 0)
        logError() << "B_Dcc_Process returned with an Error";
}

// Enters the engine with a count of zero on every tick of the timer, so that it gets to run when
// no captions arrive. The variable merely provides a valid address.
void DCCPlayer::refreshDCC()
{
    const std::lock_guard lock(m_mutex);
    const uint8_t none = 0;
    process(&none, 0);
}

// Needs the window library's handle and no open engine, so a reset has to close the old one first.
bool DCCPlayer::openDCCEngine()
{
    const std::lock_guard lock(m_mutex);
    logDebug() << Q_FUNC_INFO;
    const auto fail = [](const char *reason) {
        logError() << reason;
        return false;
    };
    BDCC_WINLIB_Interface interface;
    BDCC_WINLIB_GetInterface(&interface);
    if (!m_winlib)
        return fail("invalid winlib handle");
    if (m_dccEngine)
        return fail("DCC engine is already opened");
    if (B_Dcc_Open(&m_dccEngine, m_winlib, &interface) != 0)
        return fail("B_Dcc_Open  Returned with an Error\n");
    B_Dcc_Settings settings;
    B_Dcc_GetDefaultSettings(&settings);
    B_Dcc_SetSettings(m_dccEngine, &settings);

    const bool is608 = m_dccType == B_Dcc_Type_e608;
    int service = is608 ? m_settings.getService608CC() : m_settings.getService708CC();
    // 608 has services 1 to 4, and 708 is limited to 1 and 2 here; anything else falls back to 1.
    // A stored 3 is kept for 608 but would become 1 for 708.
    if (service < 1 || service > (is608 ? 4 : 2))
        service = 1;
    logDebug() << "service type" << int(m_dccType) << "service num" << service;
    if (B_Dcc_Init(m_dccEngine, service, m_dccType) != 0)
        return fail("B_Dcc_Init Returned with an Error");

    // The new engine starts from default settings, so the user's style has to be applied again
    // after each opening.
    onTextSizeCCChanged(m_settings.getTextSizeCC());
    onTextColorCCChanged(m_settings.getTextColorCC());
    onBackgroundColorCCChanged(m_settings.getBackgroundColorCC());
    return true;
}

void DCCPlayer::closeDCCEngine()
{
    logDebug() << Q_FUNC_INFO;
    // The handle is cleared along with the closing, so a repeated close does nothing and
    // openDCCEngine() accepts the next call.
    if (m_dccEngine)
        B_Dcc_Close(std::exchange(m_dccEngine, nullptr));
}

void DCCPlayer::onChannelChanged()
{
    logDebug() << Q_FUNC_INFO;
    // Held across both steps, so that nobody sees the new type together with the old engine. A
    // channel counts as 608 until its first 708 data arrives.
    const std::lock_guard lock(m_mutex);
    m_dccType = B_Dcc_Type_e608;
    reset();
}

void DCCPlayer::onServiceLiveTVCCChanged(int service)
{
    logDebug() << "service" << service;
    // The number isn't passed on: openDCCEngine() reads the service for the current caption type
    // from the settings.
    reset();
}

} // namespace velmo

#include "moc_dccplayer.cpp"

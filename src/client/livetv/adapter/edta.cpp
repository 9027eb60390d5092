/*
 * Keeps the table of adapters that discovery brings, and carries tunes to the chosen one. Found
 * and lost devices pass through the worker, which changes the table under its mutex. A tune
 * request goes to m_tuning, waits for the timer, is sent by the worker, and its reply comes back
 * through m_tuning to report(), which publishes the state and the message. The timer and m_tuning
 * have no lock, so the calls that other threads may make hop to the object's thread before
 * touching them.
 */
#include "edta.h"

#include "application.h"
#include "dlna/dlna.h"
#include "livetv/livetv.h"
#include "settings/devicesettings.h"
#include "video/mediaplayermanager.h"

#include <basekit/logger.h>
#include <bdlna/dmp.h>

namespace velmo {

namespace {

// How long a request waits before it is sent, and then the pace at which m_tuning is asked for
// checks and retries.
constexpr std::chrono::seconds tunePeriod{1};

// Both ends belong to a range: {1, 4} gives the channels 1, 2, 3 and 4.
constexpr std::pair<int, int> fakeChannelRanges[] = {
    {1, 4},     {6, 14},    {17, 21},   {23, 27},   {29, 32},     {34, 43},     {46, 53},
    {55, 60},   {63, 72},   {74, 76},   {78, 79},   {81, 84},     {86, 90},     {92, 110},
    {112, 114}, {116, 121}, {123, 140}, {142, 233}, {235, 251},   {300, 339},   {341, 364},
    {366, 436}, {438, 457}, {459, 535}, {550, 554}, {1000, 1000}, {1050, 1051},
};

} // namespace

Edta::Edta(Dlna &dlna, const DeviceSettings &settings, QObject *parent)
    : QObject(parent), m_dlna(dlna), m_settings(settings)
{
    qRegisterMetaType<TuneResult>("Edta::TuneResult");
    connect(&m_tuneTimer, &QTimer::timeout, this, &Edta::onTuneTimer);
    // Once the modulation is no longer the adapter's, the message of its last tune has no meaning,
    // and the empty text takes it back.
    connect(&settings, &DeviceSettings::modulationChanged, this, [this] {
        if (!isInUse())
            emit edtaInfo({});
    });
    connect(&dlna, &Dlna::deviceAdded, this, &Edta::onDmsDeviceAdded);
    connect(&dlna, &Dlna::deviceRemoved, this, &Edta::onDmsDeviceRemoved);
    // Devices found before the connections above were made are not signalled again, so they are
    // read here. One that comes both ways only overwrites its own entry.
    for (const DlnaDevice &device : dlna.devices())
        onDmsDeviceAdded(device.id);
}

void Edta::setLiveTv(const LiveTV *liveTv)
{
    // Without the check a programme change on another source would make the adapter tune again.
    connect(liveTv, &LiveTV::playingProgramChanged, this, [this] {
        if (isInUse())
            m_tuning.programChanged();
    });
}

bool Edta::isInUse() const
{
    return m_settings.modulation() == "EDTA";
}

// The adapters on the network

void Edta::startScanning()
{
    // Set before the search starts, so that the first adapters found are announced.
    m_scanning = true;
    BDlna_Dmc_RemoveAllDevices();
    BDlna_Dmc_SearchDevices();
}

void Edta::onDmsDeviceAdded(const QString &uuid)
{
    m_worker.runNewest(uuid, [this, uuid] {
        if (const std::optional<EdtaDeviceInfo> info = readAdapter(m_dlna, uuid))
            store(uuid, *info);
    });
}

void Edta::onDmsDeviceRemoved(const QString &uuid)
{
    // On the worker too, so that it can't overtake the reading of the same adapter.
    m_worker.run([this, uuid] {
        std::unique_lock lock(m_devicesMutex);
        // Media servers that are no adapters leave by this way too; they were not listed, so there
        // is nothing to announce.
        if (!m_devices.contains(uuid))
            return;
        const QString name = m_devices.take(uuid).name;
        lock.unlock();
        logInfo() << "removing edta device from table" << uuid << name;
        announceDevices();
    });
}

void Edta::fakeEdtaDevice()
{
    logInfo() << "edta device";
    EdtaDeviceInfo info;
    info.name = "EDTA test device";
    for (const auto &[first, last] : fakeChannelRanges) {
        for (int number = first; number <= last; ++number)
            info.channels << QString::number(number);
    }
    store("test-device-uuid", info);
}

void Edta::store(const QString &uuid, const EdtaDeviceInfo &info)
{
    {
        // The lock ends before the announcement. On the object's own thread the signal reaches its
        // listeners at once, and one that calls getEdtaDevices() would block on this same mutex.
        const std::lock_guard lock(m_devicesMutex);
        m_devices[uuid] = info;
    }
    announceDevices();
}

void Edta::announceDevices()
{
    // Outside a scan the table is still kept up to date, only silently. The worker calls this as
    // well, hence the detour to the object's thread.
    if (m_scanning)
        QMetaObject::invokeMethod(this, &Edta::deviceListChanged);
}

QVariantList Edta::getEdtaDevices() const
{
    const std::lock_guard lock(m_devicesMutex);
    QVariantList devices;
    for (auto device = m_devices.begin(); device != m_devices.end(); ++device)
        devices << QVariantMap{{"friendlyName", device->name}, {"uuid", device.key()}};
    return devices;
}

QStringList Edta::getEdtaChannels(const QString &uuid) const
{
    logInfo() << "get edta channels for device" << uuid;
    const std::lock_guard lock(m_devicesMutex);
    // An unknown uuid gives a default entry and so an empty list.
    return m_devices.value(uuid).channels;
}

bool Edta::getEdtaInfo(const QString &uuid, EdtaDeviceInfo &info)
{
    logInfo() << "get edta device info for device" << uuid;
    const std::lock_guard lock(m_devicesMutex);
    const auto device = m_devices.find(uuid);
    if (device == m_devices.end())
        return false;
    // The caller gets the entry as it stands, so true may come with an empty address; what the new
    // reading finds serves a later call.
    info = *device;
    // After a power cut it announces itself before it has a stream.
    if (info.url.isEmpty())
        onDmsDeviceAdded(uuid);
    return true;
}

QVariant Edta::channelsAsVariant(const QString &uuid) const
{
    QVariantList records;
    for (const QString &channel : getEdtaChannels(uuid)) {
        // An adapter tells only its channel numbers, so the other fields hold zeros and empty
        // texts to complete the record.
        records << QVariantMap{
            {"virtual_channel_id", channel},
            {"service_name", ""},
            {"program_id", 0},
            {"source_id", 0},
            {"frequency", 0},
            {"is_filtered", false},
            {"video", QVariantMap{{"pid", 0}}},
            {"audio", QVariantList{QVariantMap{{"pid", 0}, {"lang", ""}}}},
        };
    }
    return records;
}

// The chosen one

void Edta::tuneToChannel(const QString &channel)
{
    QMetaObject::invokeMethod(this, [this, number = channel.toInt()] {
        m_tuning.request(number);
        // Starting a running timer begins its second anew: requests at 0, 0.4 and 0.8 s lead to
        // one tune at 1.8 s. The timer then keeps running, since the retries during an alert
        // depend on its ticks.
        m_tuneTimer.start(tunePeriod);
    });
}

void Edta::onTuneTimer()
{
    const std::optional<int> channel = m_tuning.tick();
    if (!channel)
        return;
    logInfo() << "tune to" << *channel << "connection id" << m_connectionId.load();
    // The uuid is read now, but the connection id only when the worker sends, so that an id set
    // meanwhile is used. The reply must reach takeReply() whatever its outcome, as m_tuning holds
    // back further channels until then.
    m_worker.run(
        [this, channel, uuid = m_settings.readEdtaDeviceUuid()] {
            return sendTune(m_dlna, uuid, *channel, m_connectionId);
        },
        [this](const TuneReply &reply) { report(m_tuning.takeReply(reply)); });
}

void Edta::report(const QString &message)
{
    // Both flags are stored before the signal, because edtaInfo also notifies of the two
    // properties and its listeners read them at once.
    m_easInProgress = m_tuning.easInProgress();
    m_servicesUnavailable = m_tuning.servicesUnavailable();
    logInfo() << "emit edtaInfo with" << message;
    emit edtaInfo(message);
}

bool Edta::getCurrentConnectionIDs()
{
    const std::optional<QString> ids = askConnectionIds(m_dlna, m_settings.readEdtaDeviceUuid());
    // Of "3,7,12" the last, 12, is taken. A null text leaves the old id in place and still counts
    // as success.
    if (ids && !ids->isNull()) {
        m_connectionId = ids->section(',', -1).toInt();
        logInfo() << "connection id" << m_connectionId.load();
        logInfo() << "successfully obtained connection ID";
    }
    return ids.has_value();
}

// The stream

void Edta::setConnectionId(int id)
{
    logInfo() << "set connection id to" << id;
    // The id is stored before m_tuning hears of the stream, so that the tune this brings about
    // carries the new one. The empty report takes back the message of the former stream.
    QMetaObject::invokeMethod(this, [this, id] {
        m_connectionId = id;
        m_tuning.streamChanged(id);
        report({});
    });
}

void Edta::httpStatusAndReasonPhrase(bool ok, int status, const QString &reasonPhrase)
{
    logInfo() << Q_FUNC_INFO << ok << status << reasonPhrase;
    // Captured by value, since the lambda may run after the caller's text is gone.
    if (!ok)
        QMetaObject::invokeMethod(this, [=] { emit openFailure(status, reasonPhrase); });
}

void Edta::edtaPlayerStateChanged(bool playing)
{
    // Queued even on the GUI thread, so listeners don't run inside the caller's own state change.
    QMetaObject::invokeMethod(
        this, [this, playing] { emit playerStateChanged(playing); }, Qt::QueuedConnection);
}

void Edta::onNoBytesConsumed()
{
    logInfo() << "no bytes consumed";
    QMetaObject::invokeMethod(this, [this] {
        // The viewer may have gone on to something else meanwhile.
        MediaPlayerManager *player = Application::instance()->mediaPlayerManager();
        if (!m_playpump || !player)
            return;
        // Sent before stop(), so that listeners know of the loss before the player reports that it
        // has stopped.
        emit streamLost();
        player->stop();
    });
}

void Edta::onStreamEnded()
{
    QMetaObject::invokeMethod(this, &Edta::streamLost);
}

} // namespace velmo

#include "moc_edta.cpp"

/*
 * Takes a channel scan from its start to the saved list. startScan() hands both tuners to a
 * TVScanner, whose final state makes onScanStateChanged() store the result and drop the scanner.
 * Storing carries over what the viewer has hidden and the guide of unchanged stations. A new list
 * is then saved, and success is reported only when onDeviceSettingsSaved() sees that it was
 * written; m_running covers the scan itself, m_waitingForSave the time after it.
 */
#include "scancontrol.h"

#include "application.h"
#include "livetv/adapter/edta.h"
#include "livetv/guide/livetvdatabase.h"
#include "livetv/scan/tvscanner.h"
#include "settings/devicesettings.h"
#include "settings/localsettings.h"
#include "tunerset.h"
#include "video/mediaplayermanager.h"

#include <basekit/logger.h>

#include <QSet>

#include <utility>

namespace velmo {

namespace {

/// The device setting with the channels that the viewer has hidden, each as its source and number. Those that
/// a scan has missed stay in it, and so do those of the other sources.
constexpr char hiddenKey[] = "client_data.hidden_channels";

/// The found records, in which the channels stay hidden that the viewer has hidden before.
QVariantList hiddenAsBefore(QVariantList found, const QString &modulation, DeviceSettings &settings)
{
    QStringList hidden = settings.get(hiddenKey).toStringList();
    const auto nameOf = [](const QString &source, const QVariantMap &record) {
        return source + ' ' + record["virtual_channel_id"].toString();
    };
    // The stored list goes by the old source and the found one by the new, so the same number from
    // two sources stays apart. This has to run before the settings take over the new list.
    const QString storedFrom = settings.modulation();
    for (const QVariant &record : settings.channelsList()) {
        const QVariantMap fields = record.toMap();
        // The stored list overrules the setting: each of its channels is taken out and put back
        // only if it is hidden now. With "A 5" and "B 5" in the setting and 5 visible again in a
        // list from A, only "B 5" remains.
        hidden.removeAll(nameOf(storedFrom, fields));
        if (fields["is_filtered"].toBool())
            hidden << nameOf(storedFrom, fields);
    }
    settings.set(hiddenKey, hidden);
    for (QVariant &record : found) {
        QVariantMap fields = record.toMap();
        fields["is_filtered"] = hidden.contains(nameOf(modulation, fields));
        // toMap() gave a copy, so the changed fields have to be written back.
        record = fields;
    }
    return found;
}

/// The numbers under which the same station is found as before.
QStringList unchangedChannels(const QVariantList &found, const QVariantList &stored)
{
    // Number, name and frequency must all match. A number that now carries another name counts as
    // changed, and its old guide isn't kept.
    const auto stationOf = [](const QVariant &record) {
        const QVariantMap fields = record.toMap();
        return QStringList{fields["virtual_channel_id"].toString(), fields["service_name"].toString(),
                           fields["frequency"].toString()};
    };
    QSet<QStringList> before;
    for (const QVariant &record : stored)
        before << stationOf(record);
    QStringList unchanged;
    for (const QVariant &record : found) {
        if (const QStringList station = stationOf(record); before.contains(station))
            unchanged << station.first();
    }
    return unchanged;
}

} // namespace

ScanControl::ScanControl(const TunerSet &tuners, QObject *parent) : QObject(parent), m_tuners(tuners) {}

void ScanControl::startScan()
{
    const Application *application = Application::instance();
    application->mediaPlayerManager()->stop();
    if (m_tuners.modulation() == TVTunerModulation::ModulationUnknown) {
        logDebug() << "invalid modulation";
        return;
    }
    if (m_scanner) {
        logError() << "a previous scan is running";
        return;
    }

    // Set before the signal, so that handlers and late tuner reports already see a running scan.
    m_running = true;
    emit beginning();
    m_scanner = new TVScanner(m_tuners.find(0), m_tuners.find(1), *application->localSettings());
    m_scanner->setParent(this);
    // Connected before the scanner is set up and started, so that no early progress or state is
    // missed.
    connect(m_scanner, &TVScanner::scanProgressChanged, this, &ScanControl::scanProgress);
    connect(m_scanner, &TVScanner::channelsFound, this, &ScanControl::scanFoundChannels);
    connect(m_scanner, &TVScanner::stateChanged, this, &ScanControl::onScanStateChanged);
    m_scanner->init(m_tuners.modulation());
    m_scanner->setState(LiveTVScanStates::ScanRun);
}

void ScanControl::setState(LiveTVScanStates::ScanStates state)
{
    if (m_scanner)
        m_scanner->setState(state);
}

void ScanControl::onScanStateChanged(LiveTVScanStates::ScanStates state)
{
    if (!m_scanner) {
        logError() << "invalid scanner";
        return;
    }
    // Running and pausing are only passed on. Any other state ends the scan.
    if (state == LiveTVScanStates::ScanRun || state == LiveTVScanStates::ScanPause) {
        emit scanStateChanged(state);
        return;
    }

    // Read while the scanner still exists, since result() may take the channels from it. A scan
    // that didn't get to its end yields none, and the stored list stays.
    const QVariantList found = state == LiveTVScanStates::ScanDone ? result() : QVariantList();
    if (!found.isEmpty())
        emit scanFoundChannels(found);
    const bool newList = !found.isEmpty() && store(found);
    // No further state may come in from a scanner that is done with. It is deleted later because
    // this function may be running inside its own signal.
    m_scanner->disconnect(this);
    std::exchange(m_scanner, nullptr)->deleteLater();
    // Cleared before ended() is emitted, because the handlers of that signal do work that is
    // refused during a scan.
    m_running = false;
    emit ended(newList);
    if (!newList) {
        // A finished scan that found nothing still reports its own state; one whose channels could
        // not be stored reports a stop.
        emit scanStateChanged(found.isEmpty() ? state : LiveTVScanStates::ScanStop);
        return;
    }
    // Raised before save(), or the answer could arrive while nobody is waiting for it.
    m_waitingForSave = true;
    // It answers false during another save, but then saves when that has ended.
    Application::instance()->deviceSettings()->save();
}

QVariantList ScanControl::result() const
{
    // The adapter keeps its channels itself, under the device's UUID; for the built-in tuners they
    // are in the scanner.
    const Application *application = Application::instance();
    return (m_tuners.usesAdapter()
                ? application->edta()->channelsAsVariant(application->deviceSettings()->readEdtaDeviceUuid())
                : m_scanner->ScannedChannelsToVariant())
        .toList();
}

bool ScanControl::store(const QVariantList &found)
{
    const Application *application = Application::instance();
    DeviceSettings *settings = application->deviceSettings();
    const QString modulation = modulationName(m_tuners.modulation());
    if (modulation.isEmpty())
        logError() << "unknow modulation" << int(m_tuners.modulation());

    // Before the new list is announced: parental limits go by the guide, and so would by another station's.
    LiveTvDatabase::instance()->keepOnly(unchangedChannels(found, settings->channelsList()));
    const bool channelsSet = settings->setChannels(hiddenAsBefore(found, modulation, *settings));
    if (channelsSet)
        settings->setEditChannelsType("All");
    // The list and its modulation belong together, so a refusal of either counts as failure, and
    // ended() then reports no new list.
    if (!channelsSet || !settings->setLiveTVModulation(modulation)) {
        logError() << "error setting channels in device settings";
        return false;
    }
    // The remembered channel belongs to the old list. Once it is cleared,
    // LiveTVController::startChannel() falls back on the first channel.
    application->localSettings()->setLastChannel({});
    application->localSettings()->save();
    return true;
}

void ScanControl::onDeviceSettingsSaved(bool success)
{
    // A save that was under way before the scan's does not count.
    const bool unsaved = Application::instance()->deviceSettings()->dirtyKeys().contains("channels");
    // A successful save that leaves "channels" dirty was the earlier one, so the wait goes on. A
    // failed save ends the wait in any case.
    if (!m_waitingForSave || (success && unsaved))
        return;
    m_waitingForSave = false;
    if (!success)
        logError() << "device settings were not saved";
    // Sent after a failed save too, as the settings object already holds the new list. Only the
    // state that follows tells success from failure.
    emit stored();
    emit scanStateChanged(success ? LiveTVScanStates::ScanDone : LiveTVScanStates::ScanStop);
}

} // namespace velmo

#include "moc_scancontrol.cpp"

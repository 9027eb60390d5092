#pragma once

#include "livetv/livetvenums.h"

#include <QVariantList>

#include <atomic>

namespace velmo {

class TunerSet;
class TVScanner;

/// Runs one channel scan at a time and stores its result as the channel list. Owned by LiveTVController;
/// lives on the live-TV thread.
class ScanControl : public QObject {
    Q_OBJECT

public:
    ScanControl(const TunerSet &tuners, QObject *parent);

    void startScan();
    /// Pauses, resumes or stops the scan, if there is one. A stop waits for the tuners.
    void setState(LiveTVScanStates::ScanStates state);
    /// Runs or is paused. Any thread.
    bool scanRunning() const { return m_running; }

    void onDeviceSettingsSaved(bool success);

signals:
    /// The scan takes the tuners when this returns.
    void beginning();
    /// The tuners are free again. With a new list, that is set but not saved yet.
    void ended(bool newList);
    /// The new list is in force, whether or not it reached the disk.
    void stored();

    void scanProgress(int progress);
    /// All that has been found so far.
    void scanFoundChannels(const QVariantList &records);
    /// ScanDone comes when the list has been saved, or when there was nothing to save: then the old one
    /// stays. ScanStop comes when the scan was stopped, or its list couldn't be saved.
    void scanStateChanged(int state);

private:
    void onScanStateChanged(LiveTVScanStates::ScanStates state);
    /// Of a scan that is done: records as the setting "channels" holds them.
    QVariantList result() const;
    bool store(const QVariantList &found);

    const TunerSet &m_tuners;
    /// A child of this object.
    TVScanner *m_scanner = nullptr;
    std::atomic<bool> m_running{false};
    bool m_waitingForSave = false;
};

} // namespace velmo

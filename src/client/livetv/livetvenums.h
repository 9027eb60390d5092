#pragma once

#include <QObject>

namespace velmo {

/// Why live TV shows nothing.
class LiveTVError : public QObject {
    Q_OBJECT

public:
    enum Error { NoError, TuneError, SystemError, EdtaDeviceMissing };
    Q_ENUM(Error)
};

/// Where the playing tuner stands.
class LiveTVStatus : public QObject {
    Q_OBJECT

public:
    enum Status { UnknownStatus, Tuning, Tuned };
    Q_ENUM(Status)
};

/// Where a channel scan stands.
class LiveTVScanStates : public QObject {
    Q_OBJECT

public:
    enum ScanStates { ScanStop, ScanPause, ScanRun, ScanDone };
    Q_ENUM(ScanStates)
};

} // namespace velmo

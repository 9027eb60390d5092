#pragma once

#include <QObject>

namespace velmo {

/// Where a recording stands.
class RecordingStatus : public QObject {
    Q_OBJECT

public:
    enum Status { Unknown, Recorded, FutureOk, FutureConflict, FutureNoChannel, NoData, Created };
    Q_ENUM(Status)
};

} // namespace velmo

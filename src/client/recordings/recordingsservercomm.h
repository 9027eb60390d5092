#pragma once

#include "recordingitem.h"

namespace velmo {

class ServerWS;

/// The registry of recordings, which knows none yet. Owned by the Application; lives on the GUI thread.
class RecordingsServerComm : public QObject {
    Q_OBJECT

public:
    explicit RecordingsServerComm(ServerWS *, QObject *parent = nullptr) : QObject(parent) {}

    /// An empty item when no recording has this id.
    RecordingItem findByRecordingId(const QString &) const { return RecordingItem(); }
};

} // namespace velmo

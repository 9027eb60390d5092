#pragma once

#include <QObject>
#include <QVariantMap>

namespace velmo {

class ServerComm;

/// The one place where usage events are reported for the maker's statistics. Reporting is switched off:
/// events are accepted and go nowhere. Owned by the application; any thread may report.
class StatsManager : public QObject {
    Q_OBJECT

public:
    explicit StatsManager(ServerComm * /*serverComm*/, QObject *parent = nullptr) : QObject(parent) {}

    Q_INVOKABLE void reportEvent(QString /*eventId*/, QVariantMap /*eventParameters*/) {}
};

} // namespace velmo

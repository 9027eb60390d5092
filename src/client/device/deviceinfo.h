#pragma once

#include <QObject>

namespace velmo {

/// The identity of this box. Owned by the application; fixed at construction, so any thread may read it.
class DeviceInfo : public QObject {
    Q_OBJECT
    Q_PROPERTY(QString sku READ sku CONSTANT)
    Q_PROPERTY(QString region READ region CONSTANT)
    Q_PROPERTY(QString revision READ revision CONSTANT)
    Q_PROPERTY(QString clientId READ clientId CONSTANT)
    Q_PROPERTY(QString serialNumber READ serialNumber CONSTANT)

public:
    explicit DeviceInfo(QObject *parent = nullptr);

    QString sku() const { return "tarnel"; }
    QString region() const { return "US"; }
    QString revision() const { return "A1"; }
    QString clientId() const { return m_serialNumber; }
    /// The hardware address of eth0 as twelve upper-case hexadecimal digits; zeros when it can't be read.
    QString serialNumber() const { return m_serialNumber; }

private:
    const QString m_serialNumber;
};

} // namespace velmo

#pragma once

#include "tuner/tvtuner.h"

namespace velmo {

/// A tuner as QML may see it: on the GUI thread, and only to be read. Owned by LiveTV.
class TVTunerFace : public QObject {
    Q_OBJECT
    Q_PROPERTY(int type READ type CONSTANT)
    Q_PROPERTY(velmo::TVTunerModulation::Modulation modulation READ modulation NOTIFY signalChanged)
    Q_PROPERTY(qint32 signal READ signal NOTIFY signalChanged)
    Q_PROPERTY(bool recording READ recording NOTIFY signalChanged)
    Q_PROPERTY(bool playing READ playing NOTIFY signalChanged)
    Q_PROPERTY(QString virtualId READ virtualId NOTIFY signalChanged)

public:
    TVTunerFace(const TVTuner &tuner, QObject *parent) : QObject(parent), m_tuner(tuner)
    {
        connect(&tuner, &TVTuner::signalChanged, this, &TVTunerFace::signalChanged);
    }

    int type() const { return m_tuner.type(); }
    TVTunerModulation::Modulation modulation() const { return m_tuner.modulation(); }
    int signal() const { return m_tuner.signal(); }
    bool recording() const { return m_tuner.recording(); }
    bool playing() const { return m_tuner.playing(); }
    QString virtualId() const { return m_tuner.virtualId(); }

signals:
    /// Once a second, except during a channel scan.
    void signalChanged(int id);

private:
    const TVTuner &m_tuner;
};

} // namespace velmo

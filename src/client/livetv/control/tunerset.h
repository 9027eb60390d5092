#pragma once

#include "livetv/tuner/tvtuner.h"

#include <array>

namespace velmo {

/// The box's tuners, their modulation, and which of them plays: two built-in ones and the tuning adapter's,
/// or a single one that never locks where the box has no frontends. Changed on the live-TV thread, where the
/// tuners live; any thread may ask.
class TunerSet {
public:
    using Modulation = TVTunerModulation::Modulation;
    static constexpr int adapterId = 2;

    /// The tuners follow the parent to its thread.
    TunerSet(const TunerHost &host, QObject *parent);

    void start(bool cloudRecording);
    void stop();

    /// Null for a tuner that this box lacks.
    TVTuner *find(int id) const;
    /// The same, with an error in the log.
    TVTuner *require(int id) const;
    QVector<TVTuner *> all() const;
    QVector<TVTuner *> builtIn() const;

    /// Null until one has been chosen.
    TVTuner *playing() const;
    void setPlaying(int id);
    /// The one on which the viewer's channels are shown.
    int viewersId() const { return usesAdapter() ? adapterId : 0; }

    Modulation modulation() const { return m_modulation; }
    void setModulation(Modulation modulation);
    bool usesAdapter() const { return m_modulation == TVTunerModulation::ModulationEDTA; }

private:
    std::array<std::unique_ptr<TVTuner>, 3> m_tuners;
    std::atomic<Modulation> m_modulation{TVTunerModulation::ModulationUnknown};
};

/// What the device setting "livetv.modulation" calls it; empty for one that it can't hold.
QString modulationName(TunerSet::Modulation modulation);
/// ModulationUnknown for any other text.
TunerSet::Modulation modulationNamed(const QString &name);

} // namespace velmo

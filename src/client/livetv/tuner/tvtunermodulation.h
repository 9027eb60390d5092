#pragma once

#include <QObject>

namespace velmo {

/// How channels reach the box; EDTA stands for the network tuning adapter.
class TVTunerModulation : public QObject {
    Q_OBJECT

public:
    enum Modulation { ModulationUnknown, ModulationOFDM, ModulationQAM, ModulationVSB, ModulationEDTA };
    Q_ENUM(Modulation)
};

} // namespace velmo

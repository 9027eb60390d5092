/*
 * Creates the tuners that the box can have and keeps each at the array index equal to its id. The
 * other methods select from that array through find() and all(). Which one plays is marked in the
 * tuners themselves, while the modulation kept here decides whether the adapter or the built-in
 * ones are considered.
 */
#include "tunerset.h"

#include "application.h"
#include "livetv/adapter/tvtunerserviceedta.h"
#include "livetv/tuner/tvtunerservicebrcm.h"
#include "livetv/tuner/tvtunerservicenull.h"

#include <basekit/logger.h>

#include <QMap>

namespace velmo {

namespace {

// Read in both directions, so the names have to differ from one another. ModulationUnknown has no
// entry and therefore gives an empty name.
const QMap<TunerSet::Modulation, QString> modulationNames{
    {TVTunerModulation::ModulationQAM, "QAM_256"},
    {TVTunerModulation::ModulationVSB, "8VSB"},
    {TVTunerModulation::ModulationEDTA, "EDTA"},
};

} // namespace

TunerSet::TunerSet(const TunerHost &host, QObject *parent)
{
    const auto add = [&](std::unique_ptr<TVTunerService> service) {
        // The id is read first, because the service is moved away in the next statement.
        const int id = service->getID();
        m_tuners.at(id) = std::make_unique<TVTuner>(host, std::move(service), parent);
    };
    // Slots 1 and 2 stay null in this case, and find() returns null for them.
    if (!TVTunerServiceBrcm::hasFrontendInterface()) {
        add(std::make_unique<TVTunerServiceNull>(0));
        return;
    }
    const Application *application = Application::instance();
    for (const int id : {0, 1})
        add(std::make_unique<TVTunerServiceBrcm>(id, host, *application->localSettings()));
    add(std::make_unique<TVTunerServiceEdta>(adapterId, host, *application->edta(),
                                             *application->mediaPlayerManager()));
}

void TunerSet::start(bool cloudRecording)
{
    const char *const names[] = {"0", "1", "edta"};
    for (int id = 0; id <= adapterId; ++id) {
        // A tuner that fails to start stays in the set, and the rest are started regardless.
        if (find(id) && !find(id)->start())
            logError() << "Error starting tuner" << names[id];
    }
    for (TVTuner *tuner : builtIn())
        tuner->startZuvadAR(cloudRecording);
}

void TunerSet::stop()
{
    for (TVTuner *tuner : all())
        tuner->stop();
}

TVTuner *TunerSet::find(int id) const
{
    return id >= 0 && id <= adapterId ? m_tuners[id].get() : nullptr;
}

TVTuner *TunerSet::require(int id) const
{
    if (!find(id))
        logError() << "invalid tuner id" << id;
    return find(id);
}

QVector<TVTuner *> TunerSet::all() const
{
    // Ordered by id, which builtIn() and playing() rely on when they cut the list at adapterId.
    QVector<TVTuner *> tuners{find(0), find(1), find(adapterId)};
    tuners.removeAll(nullptr);
    return tuners;
}

QVector<TVTuner *> TunerSet::builtIn() const
{
    // The first two entries at most; with the single tuner of a box without frontends, just that
    // one.
    return all().mid(0, adapterId);
}

TVTuner *TunerSet::playing() const
{
    for (TVTuner *tuner : usesAdapter() ? all().mid(adapterId) : builtIn()) {
        if (tuner->playing())
            return tuner;
    }
    return nullptr;
}

void TunerSet::setPlaying(int id)
{
    // Every tuner is set, so at most one plays. An id without a tuner matches none, and then
    // nothing plays.
    for (TVTuner *tuner : all())
        tuner->setPlaying(tuner == find(id));
}

void TunerSet::setModulation(Modulation modulation)
{
    // Stored first, since usesAdapter() reads it. On a change to the adapter the built-in tuners
    // keep their former modulation.
    m_modulation = modulation;
    if (usesAdapter())
        return;
    for (TVTuner *tuner : builtIn())
        tuner->setModulation(modulation);
}

QString modulationName(TunerSet::Modulation modulation)
{
    return modulationNames.value(modulation);
}

TunerSet::Modulation modulationNamed(const QString &name)
{
    return modulationNames.key(name, TVTunerModulation::ModulationUnknown);
}

} // namespace velmo

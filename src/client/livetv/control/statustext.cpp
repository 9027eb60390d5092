/*
 * Joins the time and one block of text per built-in tuner. Each block is read from the tuner's
 * getters, with the service list supplying the program number of the channel that is set.
 */
#include "statustext.h"

#include "servicelist.h"
#include "tunerset.h"

#include <basekit/wallclock.h>

namespace velmo {

namespace {

// Empty without a recording id, so the caller can append the current and the future request
// unconditionally.
QString describe(const QString &kind, const RecordRequest &request)
{
    if (request.recordId.isEmpty())
        return {};
    const auto time = [](uint seconds) { return QDateTime::fromSecsSinceEpoch(seconds).toString(); };
    return kind +
           QString(" recording:\nstart %1 end %2 id %3\nchannel %4\n")
               .arg(time(request.start), time(request.end), request.recordId, request.virtualChannelId);
}

QString describe(int id, const TVTuner &tuner, const ServiceList &services)
{
    // Read once, so the lock state and the number shown refer to the same frequency.
    const uint frequency = tuner.frequency();
    const QString channel = tuner.virtualId();
    const auto playing = services.find(channel);
    QString programs;
    for (const Service &service : tuner.transponder().services)
        programs += QString::number(service.programNumber) + ' ';

    // The frequency is cut to whole millions: 533,000,000 is shown as 533. The texts go into one
    // arg() call, which replaces all places in a single pass, so a percent sign in a channel id
    // does no harm.
    return QString("\nTuner %1  Lock: %2 channel: %3 freq: %4 program: %5 (%6) %7\n")
               .arg(QString::number(id), QString::number(int(tuner.locked(frequency))),
                    channel.isEmpty() ? "N/A" : channel, QString::number(frequency / 1'000'000),
                    QString::number(playing ? playing->programNumber : 0), programs,
                    tuner.modulation() == TVTunerModulation::ModulationQAM ? "QAM" : "ATSC") +
           QString("mxl/demod: %1\n").arg(tuner.getServiceStatusString()) +
           QString("playing: %1 recording: %2\n")
               .arg(tuner.playing() ? "true" : "false", tuner.recording() ? "true" : "false") +
           describe("current", tuner.currentRequest()) + describe("future", tuner.futureRequest());
}

} // namespace

QString tunerStatusText(const TunerSet &tuners, const ServiceList &services)
{
    QString text = WallClock::now().toString() + '\n';
    // The adapter's tuner is left out. A box without frontends has only tuner 0.
    for (const int id : {0, 1}) {
        if (const TVTuner *tuner = tuners.find(id))
            text += describe(id, *tuner, services);
    }
    return text;
}

} // namespace velmo

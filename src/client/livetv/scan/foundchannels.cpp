/*
 * Cleans up the raw result of a scan and converts it to the records that make up the channel list.
 * removeInvalidPrograms() edits the transponders in place, and channelRecords() then flattens them
 * into one list without changing them. Order matters throughout: of two programmes with the same
 * channel number, the one on the earlier transponder is kept.
 */
#include "foundchannels.h"

#include "channelplan.h"

#include <basekit/logger.h>

#include <QSet>

namespace velmo {

namespace {

QVariantMap channelRecord(const Service &service, uint frequency)
{
    QVariantList audio;
    for (const auto &[pid, channel] : service.audioChannels)
        audio << QVariantMap{{"lang", channel.language}, {"pid", uint(pid)}};
    return {
        {"audio", audio},
        {"frequency", QString::number(frequency)},
        {"is_filtered", false},
        {"program_id", QString::number(service.programNumber)},
        {"service_name", service.name},
        {"source_id", QString::number(service.sourceId)},
        {"video", QVariantMap{{"pid", service.videoPid}}},
        {"virtual_channel_id", service.virtualChannelId},
    };
}

} // namespace

bool freqIsTheSame(const std::vector<Transponder> &transponders, uint frequency, bool includeEqual)
{
    for (const Transponder &transponder : transponders) {
        if (sameFrequency(transponder.frequency, frequency, includeEqual)) {
            logDebug() << "freq" << frequency << "match freq" << transponder.frequency;
            return true;
        }
    }
    return false;
}

void removeInvalidPrograms(std::vector<Transponder> &transponders)
{
    for (auto each = transponders.begin(); each != transponders.end();) {
        // Equal frequencies are left out of the match, or each transponder would match itself and
        // be erased. Of two close ones the later stays: with 177,000,000 and 177,020,000 the first
        // is erased, and the second then finds no neighbour.
        if (freqIsTheSame(transponders, each->frequency, false))
            each = transponders.erase(each);
        else
            ++each;
    }

    QSet<QString> seen;
    for (Transponder &transponder : transponders) {
        // The list is moved out and left empty, so the programmes worth keeping can be put back
        // while the old ones are walked.
        for (const Service &service : std::exchange(transponder.services, {})) {
            if (seen.contains(service.virtualChannelId)) {
                logDebug() << service.virtualChannelId << "found. erasing";
            } else if (service.videoPid == 0) {
                logDebug() << "frequency" << transponder.frequency << "program" << service.programNumber
                           << "has no video pid/scrambled, removing";
            } else {
                transponder.services.push_back(service);
                // Only a programme that is kept claims its number, so one without a picture
                // doesn't block a later one. Empty numbers claim nothing, and several such
                // programmes can stay.
                if (!service.virtualChannelId.isEmpty())
                    seen.insert(service.virtualChannelId);
            }
        }
    }
}

QVariantList channelRecords(const std::vector<Transponder> &transponders)
{
    QVariantList records;
    for (const Transponder &transponder : transponders) {
        for (const Service &service : transponder.services) {
            // Both checks are needed here too, since removeInvalidPrograms() keeps programmes
            // without a number, and a caller may pass a list that hasn't been through it.
            if (service.videoPid == 0)
                logInfo() << "Service" << service.name << "has no video pid. ignoring";
            else if (service.virtualChannelId.isEmpty())
                logInfo() << "invalid virtual channel id on frequency" << service.frequency << "ignoring";
            else
                records << channelRecord(service, transponder.frequency);
        }
    }
    return records;
}

void printChannels(const std::vector<Transponder> &transponders)
{
    logDebug() << "Channels info:";
    for (const Transponder &transponder : transponders) {
        for (const Service &service : transponder.services) {
            logDebug() << "service" << service.name << "virtual id" << service.virtualChannelId << "program"
                       << QString::number(service.programNumber) << "source"
                       << QString::number(service.sourceId) << "frequency"
                       << QString::number(service.frequency) << "video pid"
                       << QString::number(service.videoPid);
        }
    }
}

} // namespace velmo

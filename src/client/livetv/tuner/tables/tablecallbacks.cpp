/*
 * Turns the tables that libdvbpsi has decoded into the tuner service's list of programmes. The PAT
 * callback creates entries with the PIDs of their maps, the PMT callback fills in the streams of
 * an entry that must already exist, and the VCT callback adds names and channel numbers, creating
 * entries where needed. The MGT callback only asks for more filters. What they share is the
 * TVTunerService passed as context: entries are fetched as copies, changed, and handed back
 * through updateService() or newService().
 */
#include "tablecallbacks.h"

#include "livetv/tuner/tvtunerservice.h"

#include <basekit/logger.h>

#include <QScopeGuard>

#include <set>

namespace velmo {

namespace {

// MPEG-1, MPEG-2, MPEG-4, H.264 with its SVC and MVC sub-streams, the cable operators' MPEG-2.
constexpr uint8_t videoTypes[] = {0x01, 0x02, 0x10, 0x1B, 0x1F, 0x20, 0x80};
// MPEG-1, MPEG-2, AAC in ADTS and in LATM, AC-3, a private one, E-AC-3.
constexpr uint8_t audioTypes[] = {0x03, 0x04, 0x0F, 0x11, 0x81, 0x84, 0x87};

constexpr uint8_t caTag = 0x09;
constexpr uint8_t languageTag = 0x0A;
constexpr uint firstEitType = 0x0100;
constexpr uint lastEitType = 0x017F;

// PID 0 is refused because a Service uses 0 for having no video.
template <size_t count>
bool isOneOf(const uint8_t (&types)[count], const dvbpsi_pmt_es_t &stream)
{
    return stream.i_pid != 0 && std::count(types, types + count, stream.i_type) > 0;
}

const dvbpsi_pmt_es_t *firstVideo(const dvbpsi_pmt_t &pmt)
{
    const dvbpsi_pmt_es_t *stream = pmt.p_first_es;
    while (stream && !isOneOf(videoTypes, *stream))
        stream = stream->p_next;
    return stream;
}

// A CA descriptor on the video stream with a system id other than 0 settles it. Failing that, the
// service is asked about the packets themselves, but only when the scan settings want that test.
bool isEncrypted(TVTunerService &tuner, const dvbpsi_pmt_es_t &video)
{
    for (dvbpsi_descriptor_t *each = video.p_first_descriptor; each; each = each->p_next) {
        const dvbpsi_ca_dr_t *ca = each->i_tag == caTag ? dvbpsi_DecodeCADr(each) : nullptr;
        if (ca && ca->i_ca_system_id != 0) {
            logDebug() << "tuner" << tuner.getID() << "PID" << video.i_pid << "ca system != 0";
            return true;
        }
    }
    return tuner.scanSettings().scrambledTest && tuner.videoPIDIsScrambled(video.i_pid);
}

// Takes the first code of each language descriptor, so two descriptors with eng and spa give
// "engspa". The code field has no terminator, hence the limit of 3 characters.
QString languageOf(const dvbpsi_pmt_es_t &audio)
{
    QString language;
    for (dvbpsi_descriptor_t *each = audio.p_first_descriptor; each; each = each->p_next) {
        const dvbpsi_iso639_dr_t *codes = each->i_tag == languageTag ? dvbpsi_DecodeISO639Dr(each) : nullptr;
        if (codes && codes->i_code_count > 0) {
            const char *code = reinterpret_cast<const char *>(codes->code[0].iso_639_code);
            language += QString::fromLatin1(code, int(qstrnlen(code, 3)));
        }
    }
    return language;
}

// Both maps are ordered by PID, so comparing them pair by pair is enough, and a different number
// of streams counts as a difference.
bool sameStreams(const Service &a, const Service &b)
{
    const auto same = [](const auto &one, const auto &other) {
        return one.second.streamType == other.second.streamType &&
               one.second.language == other.second.language && one.first == other.first;
    };
    return a.videoPid == b.videoPid && a.videoStreamType == b.videoStreamType &&
           std::equal(a.audioChannels.begin(), a.audioChannels.end(), b.audioChannels.begin(),
                      b.audioChannels.end(), same);
}

/// Without the blanks in front; those behind it stay, as in every stored channel list.
QString shortName(const dvbpsi_atsc_vct_channel_t &channel)
{
    QString name;
    // Each character is two bytes, high byte first: 0x00 0x4B gives K. A null unit ends a name
    // that is shorter than the field.
    for (size_t i = 0; i < sizeof channel.i_short_name; i += 2) {
        const QChar unit(channel.i_short_name[i] << 8 | channel.i_short_name[i + 1]);
        if (unit.isNull())
            break;
        if (!name.isEmpty() || !unit.isSpace())
            name += unit;
    }
    return name;
}

// Major 7 and minor 1 give "7.1"; a part of 100 or more gives an empty string, which stands for
// unknown.
QString virtualChannelId(const dvbpsi_atsc_vct_channel_t &channel)
{
    if (channel.i_major_number < 100 && channel.i_minor_number < 100)
        return QString::number(channel.i_major_number) + '.' + QString::number(channel.i_minor_number);
    logDebug() << "major/minor virtual channel is above 99 (" << channel.i_major_number << "."
               << channel.i_minor_number << ")"
               << ". ignoring";
    return {};
}

} // namespace

// Compares the PAT with the stored programmes. A new number gets a Service, a known one whose map
// has moved gets the new PID, and one that is unchanged is left alone.
void ScanPAT(void *context, dvbpsi_pat_t *table)
{
    // The table belongs to the callback, so the guard frees it on every way out.
    const auto release = qScopeGuard([table] { dvbpsi_pat_delete(table); });
    auto &tuner = *static_cast<TVTunerService *>(context);
    tuner.patVersion(table->i_version);

    const QVector<uint> &wanted = tuner.scanSettings().programs;
    std::set<uint> listed;
    int count = 0;
    for (const dvbpsi_pat_program_t *entry = table->p_first_program; entry; entry = entry->p_next, ++count) {
        // Noted before the checks below, so that a programme they pass over still counts as
        // present in the last loop.
        listed.insert(entry->i_number);
        if ((!wanted.isEmpty() && !wanted.contains(entry->i_number)) || tuner.hasFilter(entry->i_pid))
            continue;
        std::optional<Service> known = tuner.getService(entry->i_number);
        if (known && known->pmtPid == entry->i_pid)
            continue;
        logDebug() << "found program" << entry->i_number << "on pid" << entry->i_pid;
        if (known) {
            known->pmtPid = entry->i_pid;
            tuner.updateService(*known);
            continue;
        }
        logDebug() << "creating service for program" << entry->i_number << "on pid" << entry->i_pid;
        Service service;
        service.programNumber = entry->i_number;
        service.pmtPid = entry->i_pid;
        service.frequency = tuner.frequency();
        tuner.newService(service);
    }
    if (tuner.scanning())
        logDebug() << "PAT has" << count << "program/s";
    for (Service service : tuner.transponder().services) {
        if (!service.pmtScanned || listed.count(service.programNumber))
            continue;
        service.pmtPid = 0;
        // Clearing this also keeps the next PAT from announcing the same loss again.
        service.pmtScanned = false;
        tuner.updateService(service);
        emit tuner.programGone(service.programNumber);
    }
    tuner.filterScanned(patPid, 0);
}

void ScanPMT(void *context, dvbpsi_pmt_t *table)
{
    const auto release = qScopeGuard([table] { dvbpsi_pmt_delete(table); });
    auto &tuner = *static_cast<TVTunerService *>(context);
    const uint program = table->i_program_number;
    std::optional<Service> service = tuner.getService(program);
    if (!service) {
        logError() << "Cannot find matching service for program number" << program;
        return;
    }

    // Kept to tell at the end whether programScanned has news: a first reading or changed streams
    // have, a higher version with the same streams hasn't.
    const Service before = *service;
    const dvbpsi_pmt_es_t *video = firstVideo(*table);
    if (!video) {
        logInfo() << "program" << program << "has no video, ignoring";
    } else if (isEncrypted(tuner, *video)) {
        logDebug() << "program" << program << "is encrypted, ignoring";
    } else {
        service->videoPid = video->i_pid;
        service->videoStreamType = video->i_type;
        // The map names all its streams, so PIDs from an earlier version must not linger.
        service->audioChannels.clear();
        for (const dvbpsi_pmt_es_t *stream = table->p_first_es; stream; stream = stream->p_next) {
            if (isOneOf(audioTypes, *stream))
                service->audioChannels[stream->i_pid] = {stream->i_pid, stream->i_type, languageOf(*stream)};
        }
        service->pmtScanned = true;
        tuner.updateService(*service);
    }
    // Reported also for a programme without video or an encrypted one, since its map has been read
    // all the same.
    tuner.filterScanned(service->pmtPid, program);
    // Some stations raise the map's version with every sending.
    if (service->pmtScanned && !(before.pmtScanned && sameStreams(before, *service)))
        emit tuner.programScanned(program);
}

void ScanVCT(void *context, dvbpsi_atsc_vct_t *table)
{
    const auto release = qScopeGuard([table] { dvbpsi_atsc_DeleteVCT(table); });
    auto &tuner = *static_cast<TVTunerService *>(context);
    if (!tuner.scanning())
        logWarning() << "scan was cancel!";

    for (const dvbpsi_atsc_vct_channel_t *channel = table->p_first_channel; channel;
         channel = channel->p_next) {
        const std::optional<Service> known = tuner.getService(channel->i_program_number);
        Service service = known.value_or(Service());
        if (!known)
            tuner.initService(service);
        // A channel sent with a blank name keeps the one already stored.
        if (const QString name = shortName(*channel); !name.isEmpty())
            service.name = name;
        service.programNumber = channel->i_program_number;
        service.virtualChannelId = virtualChannelId(*channel);
        service.sourceId = channel->i_source_id;
        if (known)
            tuner.updateService(service);
        else
            tuner.newService(service);
    }
    tuner.filterScanned(psipPid, 0);
}

// Follows up only the event tables, types 0x0100 to 0x017F, which makes 128 at most; entries of
// other types are skipped.
void ScanMGT(void *context, dvbpsi_atsc_mgt_t *table)
{
    const auto release = qScopeGuard([table] { dvbpsi_atsc_DeleteMGT(table); });
    auto &tuner = *static_cast<TVTunerService *>(context);
    if (!tuner.scanning())
        logWarning() << "scan was cancel!";

    for (const dvbpsi_atsc_mgt_table_t *entry = table->p_first_table; entry; entry = entry->p_next) {
        if (entry->i_table_type >= firstEitType && entry->i_table_type <= lastEitType)
            tuner.addFilter(FilterEIT, 0, entry->i_table_type_pid, false, true);
    }
}

} // namespace velmo

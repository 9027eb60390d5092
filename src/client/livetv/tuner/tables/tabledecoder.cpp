/*
 * Feeds libdvbpsi with one kind of table. Sections, assembled here from packets or handed in
 * whole, pass through push(const Section &), which drops other tables, malformed sections and
 * those not yet in force, and cuts the rest into new packets. The library calls the matching Scan
 * function from within that push. VCT and MGT go through the library's demux, which has their
 * decoders attached as the tables appear.
 */
#include "tabledecoder.h"

#include "sectioncheck.h"
#include "tablecallbacks.h"

#include <basekit/logger.h>

#include <array>

namespace velmo {

namespace {

void logLibraryMessage(dvbpsi_t *, dvbpsi_msg_level_t level, const char *message)
{
    // The library's levels run from error at 0; a negative one turns into a huge size_t and is
    // dropped by the check.
    constexpr LOG_LEVEL_TYPE levels[] = {LOG_LEVEL_ERROR, LOG_LEVEL_WARNING, LOG_LEVEL_DEBUG};
    if (size_t(level) < std::size(levels))
        logAt(levels[level], __FILE__, __LINE__) << "LiveTV" << message;
}

// Called by the demux for a table id and extension that have no decoder yet. The id needs no test,
// because wants() lets only VCT sections through.
void attachVct(dvbpsi_t *handle, uint8_t tableId, uint16_t extension, void *service)
{
    if (!dvbpsi_atsc_AttachVCT(handle, tableId, extension, ScanVCT, service))
        logError() << "Failed to attach VCT subdecoder";
}

void attachMgt(dvbpsi_t *handle, uint8_t tableId, uint16_t extension, void *service)
{
    if (!dvbpsi_atsc_AttachMGT(handle, tableId, extension, ScanMGT, service))
        logError() << "Failed to attach MGT subdecoder";
}

} // namespace

TableDecoder::TableDecoder(TVTunerService &service, Table table, unsigned program)
    : m_table(table),
      m_handle(dvbpsi_new(logLibraryMessage, DVBPSI_MSG_WARN)),
      m_attached(m_handle && attach(service, program)),
      m_assembler([this](const Section &section) { push(section); })
{
}

TableDecoder::~TableDecoder()
{
    // The detach must match the attach that was used, and come before the handle is deleted.
    if (m_attached)
        (m_table == Pat   ? dvbpsi_pat_detach
         : m_table == Pmt ? dvbpsi_pmt_detach
                          : dvbpsi_DetachDemux)(m_handle);
    if (m_handle)
        dvbpsi_delete(m_handle);
}

bool TableDecoder::attach(TVTunerService &service, unsigned program)
{
    switch (m_table) {
    case Pat:
        return dvbpsi_pat_attach(m_handle, ScanPAT, &service);
    case Pmt:
        return dvbpsi_pmt_attach(m_handle, uint16_t(program), ScanPMT, &service);
    case Vct:
        return dvbpsi_AttachDemux(m_handle, attachVct, &service);
    case Mgt:
        return dvbpsi_AttachDemux(m_handle, attachMgt, &service);
    }
    return false;
}

bool TableDecoder::wants(uint8_t tableId) const
{
    switch (m_table) {
    case Pat:
        return tableId == PatTableId;
    case Pmt:
        return tableId == PmtTableId;
    case Vct:
        return tableId == TerrestrialVctTableId || tableId == CableVctTableId;
    case Mgt:
        return tableId == MgtTableId;
    }
    return false;
}

void TableDecoder::push(const Section &section)
{
    if (!m_attached || !wants(section[0]))
        return;
    if (!isSoundSection(section)) {
        logWarning() << "dropping a malformed section of table" << int(section[0]);
        return;
    }
    if (!isInForce(section))
        return;

    // A section of 200 bytes becomes two packets: 183 bytes behind a 4-byte header and the pointer
    // byte, then 17 behind a header, padded with 0xFF.
    std::array<uint8_t, packetSize> packet;
    for (size_t done = 0; done < section.size();) {
        const bool first = done == 0;
        packet.fill(0xFF);
        packet[0] = syncByte;
        packet[1] = first ? 0x40 : 0x00;
        packet[2] = 0;
        // The counter wraps at 256, a multiple of 16, so its low four bits run on without a gap
        // that would look like a lost packet.
        packet[3] = 0x10 | (m_continuity++ & 0x0F);
        size_t start = 4;
        if (first)
            packet[start++] = 0;
        const size_t count = std::min(section.size() - done, packetSize - start);
        std::copy_n(&section[done], count, &packet[start]);
        done += count;
        dvbpsi_packet_push(m_handle, packet.data());
    }
}

} // namespace velmo

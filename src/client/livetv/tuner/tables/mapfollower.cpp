/*
 * Keeps up with the tables of a tuned transponder after the scan, so that changes in the PAT, the
 * guide or the maps of the wanted programmes are noticed. Each Table has a message filter on one
 * PID and passes the sections to a Reader, which either decodes them into the service or announces
 * a new guide. Once a table has been read, its filter shuts out that version, and the chip stays
 * silent until the next. read() is to be called when the shared dataReady callback has fired.
 */
#include "mapfollower.h"

#include "livetv/tuner/tvtunerservice.h"
#include "sectioncheck.h"
#include "tabledecoder.h"

#include <basekit/logger.h>
#include <nexus/message.h>
#include <nexus/parserband.h>

namespace velmo {

namespace {

// A message filter leaves out a section's third byte.
constexpr size_t extensionAt = 2;
// In a whole section the extension starts at byte 3 and the version is in byte 5; without the
// third byte they move to 2 and 4. Indexes into a Section, such as section[5], count the whole
// section.
constexpr size_t versionAt = 4;
constexpr uint8_t versionBits = 0x3E;
constexpr uint8_t inForceBit = 0x01;

using Reader = std::function<void(const Section &)>;

Reader decoder(TVTunerService &service, TableDecoder::Table table, uint program = 0)
{
    // A std::function can hold only what can be copied, so the decoder is shared. It lives as long
    // as the reader and keeps what it has gathered from one section to the next.
    return [decoder = std::make_shared<TableDecoder>(service, table, program)](const Section &section) {
        decoder->push(section);
    };
}

/// Tells of each version once, even where the table comes in several sections.
Reader announcer(TVTunerService &service)
{
    return [&service, version = -1](const Section &section) mutable {
        // No byte equals the initial -1, so the first section is announced too.
        if (std::exchange(version, section[5]) != section[5])
            emit service.guideChanged();
    };
}

NEXUS_MessageFilter filterFor(TableId table, uint program = 0)
{
    NEXUS_MessageFilter filter;
    filter.mask[0] = 0;
    filter.coefficient[0] = table;
    if (table == PmtTableId) {
        // Several programmes may share a PID, so a map is also matched by its number: programme
        // 258 gives the bytes 1 and 2. Bits that are 0 in the mask are compared, the others
        // ignored.
        filter.mask[extensionAt] = filter.mask[extensionAt + 1] = 0;
        filter.coefficient[extensionAt] = uint8_t(program >> 8);
        filter.coefficient[extensionAt + 1] = uint8_t(program);
    }
    // Compares the lowest bit only, so that any version passes if it is in force now, but not one
    // sent ahead of its time.
    filter.mask[versionAt] = uint8_t(~inForceBit);
    filter.coefficient[versionAt] = inForceBit;
    return filter;
}

} // namespace

/// One table on its PID.
class MapFollower::Table {
public:
    Table(TVTunerService &service, uint pid, const NEXUS_MessageFilter &filter, Reader reader,
          const NEXUS_CallbackDesc &dataReady)
        : m_pid(pid),
          m_filter(filter),
          m_reader(std::move(reader)),
          m_channel(NEXUS_PidChannel_Open(NEXUS_ParserBand(service.getParseband()), uint16_t(pid), nullptr))
    {
        NEXUS_MessageSettings settings;
        NEXUS_Message_GetDefaultSettings(&settings);
        settings.dataReady = dataReady;
        m_message = NEXUS_Message_Open(&settings);
        start();
    }

    ~Table()
    {
        NEXUS_Message_Stop(m_message);
        // The message is closed before the channel from which it gets its data.
        NEXUS_Message_Close(m_message);
        NEXUS_PidChannel_Close(m_channel);
    }

    Table(const Table &) = delete;
    Table &operator=(const Table &) = delete;

    uint pid() const { return m_pid; }

    void read()
    {
        const void *buffer = nullptr;
        size_t size = 0;
        if (NEXUS_Message_GetBuffer(m_message, &buffer, &size) != NEXUS_SUCCESS || size == 0)
            return;
        const auto *at = static_cast<const uint8_t *>(buffer);
        Section last;
        // The buffer may hold several sections back to back. The last one read is kept, as its
        // version is the one to shut out.
        for (const uint8_t *const end = at + size; at < end; at += last.size()) {
            last.assign(at, at + sectionSize(at));
            m_reader(last);
        }
        // Gives the buffer back before passOver() can stop and restart the message.
        NEXUS_Message_ReadComplete(m_message, size);
        passOver(last);
    }

private:
    /// Of a table in several sections, each must be let through; libdvbpsi drops the repetitions.
    void passOver(const Section &section)
    {
        // Byte 7 is the number of the last section, counted from 0, so anything else means that
        // more sections belong to the table.
        if (section.size() > 7 && section[7] != 0)
            return;
        m_filter.coefficient[versionAt] = section[5];
        // Version bits that are 0 here must differ from the coefficient. After a section with
        // 0xC7, version 3, repetitions are held back, while 0xC9, version 4, comes through.
        m_filter.exclusion[versionAt] = uint8_t(~versionBits);
        // The filter is handed over only in start(), so a change to it needs a restart.
        NEXUS_Message_Stop(m_message);
        start();
    }

    void start()
    {
        NEXUS_MessageStartSettings settings;
        NEXUS_Message_GetDefaultStartSettings(m_message, &settings);
        settings.pidChannel = m_channel;
        settings.format = NEXUS_MessageFormat_ePsi;
        settings.filter = m_filter;
        if (const NEXUS_Error error = NEXUS_Message_Start(m_message, &settings))
            logError() << "failed to follow the table on pid" << m_pid << "error" << error;
    }

    const uint m_pid;
    NEXUS_MessageFilter m_filter;
    const Reader m_reader;
    const NEXUS_PidChannelHandle m_channel;
    NEXUS_MessageHandle m_message;
};

MapFollower::MapFollower(TVTunerService &service, const NEXUS_CallbackDesc &dataReady)
    : m_service(service),
      m_dataReady(dataReady),
      m_pat(std::make_unique<Table>(service, patPid, filterFor(PatTableId),
                                    decoder(service, TableDecoder::Pat), dataReady)),
      m_guide(std::make_unique<Table>(service, psipPid, filterFor(MgtTableId), announcer(service), dataReady))
{
    // For the maps whose PIDs are known from before.
    read();
}

MapFollower::~MapFollower() = default;

void MapFollower::read()
{
    // The PAT comes first, so that the loop below already sees the PIDs that it brings.
    m_pat->read();
    m_guide->read();
    const QVector<uint> &wanted = m_service.scanSettings().programs;
    for (const Service &service : m_service.transponder().services) {
        if (!wanted.contains(service.programNumber))
            continue;
        // PID 0 belongs to the PAT and so stands for a programme without a map; its follower is
        // dropped.
        if (service.pmtPid == 0) {
            m_maps.erase(service.programNumber);
            continue;
        }
        std::unique_ptr<Table> &map = m_maps[service.programNumber];
        // A map that moves to another PID gets a new follower, with a fresh decoder and no version
        // shut out, so it is read even if its version number has stayed the same.
        if (!map || map->pid() != service.pmtPid)
            map = std::make_unique<Table>(
                m_service, service.pmtPid, filterFor(PmtTableId, service.programNumber),
                decoder(m_service, TableDecoder::Pmt, service.programNumber), m_dataReady);
        map->read();
    }
}

} // namespace velmo

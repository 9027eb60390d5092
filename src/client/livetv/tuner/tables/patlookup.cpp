/*
 * Opens the PAT's PID on a parser band and collects programme numbers until the table is complete
 * or time runs out, when it returns what has come so far. Packets go from a MessageFilter to a
 * SectionAssembler, whose callback checks each section and fills the sets that the loop watches.
 */
#include "patlookup.h"

#include "livetv/tuner/platformevent.h"
#include "livetv/tuner/tvtunerservice.h"
#include "messagefilter.h"
#include "sectioncheck.h"

#include <nexus/parserband.h>

#include <QDeadlineTimer>
#include <QScopeGuard>

namespace velmo {

std::set<uint> listedPrograms(int parserBand, std::chrono::milliseconds patience)
{
    const NEXUS_PidChannelHandle channel =
        NEXUS_PidChannel_Open(NEXUS_ParserBand(parserBand), patPid, nullptr);
    if (!channel)
        return {};
    // Declared before the filter, so it runs after it: the capture has stopped when its channel
    // closes.
    const auto close = qScopeGuard([channel] { NEXUS_PidChannel_Close(channel); });

    constexpr size_t headerSize = 8, entrySize = 4, crcSize = 4;
    std::set<uint> programs;
    std::set<uint8_t> sections;
    bool isWhole = false;
    SectionAssembler pat([&](const Section &section) {
        if (section[0] != PatTableId || !isSoundSection(section) || !isInForce(section))
            return;
        sections.insert(section[6]);
        // Section numbers count from 0: with a last number of 1, two different sections are
        // needed, and repeats don't count.
        isWhole = sections.size() > section[7];
        for (size_t at = headerSize; at + entrySize + crcSize <= section.size(); at += entrySize)
            programs.insert(uint(section[at] << 8 | section[at + 1]));
    });
    PlatformEvent dataReady;
    MessageFilter packets(channel, patPid, dataReady.setter());
    const QDeadlineTimer deadline(patience);
    while (!isWhole && packets.started() && !deadline.hasExpired()) {
        dataReady.wait(std::chrono::milliseconds(deadline.remainingTime()));
        packets.read([&](const uint8_t *packet) { pat.push(packet); });
    }
    return programs;
}

} // namespace velmo

// What a station sends on its way through the check and libdvbpsi into a tuner's programmes. Input that
// begins with a sync byte is transport packets, any other is bare sections; each section gets the right CRC.

#include "livetv/tuner/tables/tabledecoder.h"

#include <sections.h>

using namespace velmo;
using namespace velmo::test;

namespace {

QList<QByteArray> sectionsOfPackets(const uint8_t *data, size_t size)
{
    QList<QByteArray> sections;
    SectionAssembler assembler([&](const Section &section) {
        sections << QByteArray(reinterpret_cast<const char *>(section.data()), int(section.size()));
    });
    for (; size >= packetSize; data += packetSize, size -= packetSize)
        assembler.push(Section(data, data + packetSize).data());
    return sections;
}

/// The last one is as long as what is left of it.
QList<QByteArray> bareSections(const uint8_t *data, size_t size)
{
    QList<QByteArray> sections;
    while (size >= 3) {
        const size_t length = std::min<size_t>((data[1] & 0x0F) << 8 | data[2], size - 3);
        QByteArray section(reinterpret_cast<const char *>(data), int(3 + length));
        section[1] = char((data[1] & 0xF0) | length >> 8);
        section[2] = char(length);
        sections << section;
        data += section.size();
        size -= section.size();
    }
    return sections;
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    QList<QByteArray> sections =
        size && data[0] == syncByte ? sectionsOfPackets(data, size) : bareSections(data, size);
    for (QByteArray &section : sections) {
        if (section.size() >= 7)
            section = withRightCrc(section);
    }

    constexpr unsigned program = 3;
    NotingService service;
    Service listed;
    listed.programNumber = program;
    service.newService(listed);
    const QList<QByteArray> stream = packets(sections);
    for (const auto table : {TableDecoder::Pat, TableDecoder::Pmt, TableDecoder::Vct, TableDecoder::Mgt}) {
        TableDecoder decoder(service, table, program);
        for (const QByteArray &packet : stream)
            decoder.push(reinterpret_cast<const uint8_t *>(packet.constData()));
    }
    return 0;
}

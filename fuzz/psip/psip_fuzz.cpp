// What a station sends on a guide PID: read as packets, and as the body of each table, which is as if its CRC
// were right.

#include "tables.h"

#include <psip/huffman.h>

using namespace velmo;

namespace {

void readAsEveryTable(transport::Reader body)
{
    psip::readStt(body);
    psip::readMgt(body);
    psip::readVct(body);
    psip::readEit(body);
    psip::readEtt(body);
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    readAsEveryTable({data, size});
    for (const unsigned type : {1, 2})
        psip::decompress(data, size, type);

    transport::SectionGatherer gatherer;
    for (size_t at = 0; at + transport::packetSize <= size; at += transport::packetSize) {
        gatherer.take({data + at}, [](const uint8_t *bytes, size_t length) {
            if (const auto section = transport::Section::parse(bytes, length))
                readAsEveryTable(section->body);
        });
    }
    return 0;
}

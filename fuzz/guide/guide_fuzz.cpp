// All that a station sends for the guide, read as the guide is: sections back to back, each of which gets the
// right CRC and comes on every PID.

#include "atsctext.h"
#include "stationguide.h"

using namespace velmo;
using namespace velmo::psip;

namespace {

struct Station {
    transport::Bytes sections;
    Receiver *receiver = nullptr;
    bool sent = false;
};

transport::Bytes withRightCrcs(const uint8_t *data, size_t size)
{
    transport::Bytes sections(data, data + size);
    for (size_t at = 0; at + 3 <= size;) {
        const size_t end = at + transport::Section::statedSize(&sections[at]);
        if (end > size || end < at + 7)
            break;
        const uint32_t crc = transport::crc32(&sections[at], end - 4 - at);
        for (int byte = 0; byte < 4; ++byte)
            sections[end - 4 + byte] = uint8_t(crc >> (24 - 8 * byte));
        at = end;
    }
    return sections;
}

/// After all that it has, the station is cancelled, since silence would cost seconds.
B_Error collect(B_PSIP_CollectionRequest *request, void *context)
{
    auto &station = *static_cast<Station *>(context);
    if (request->type == B_PSIP_eOpen)
        station.sent = false;
    else if (request->type == B_PSIP_eStop)
        station.receiver->begin(std::chrono::hours(1));
    if (request->type == B_PSIP_eOpen || request->type == B_PSIP_eStop)
        return request->dataCallback(request->dataContext), B_ERROR_SUCCESS;

    if (std::exchange(station.sent, true)) {
        station.receiver->cancel();
        return B_ERROR_NO_DATA;
    }
    request->length = std::min(request->length, station.sections.size());
    std::copy_n(station.sections.begin(), request->length, request->buffer);
    request->dataCallback(request->dataContext);
    return B_ERROR_SUCCESS;
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    Station station{withRightCrcs(data, size)};
    Receiver receiver(collect, &station);
    station.receiver = &receiver;
    receiver.begin(std::chrono::hours(1));

    StationGuide guide(receiver, {});
    guide.time();
    guide.channels(true);
    for (const VirtualChannel &channel : guide.channels(false).value_or(std::vector<VirtualChannel>()))
        guide.programmes(channel.sourceId, {0, UINT32_MAX, 128, 100, true});

    for (const uint table : {1, 2}) {
        atsc_huffman1_to_string(data, uint(size), table);
        atsc_huffman2_to_string(data, uint(size), table);
    }
    return 0;
}

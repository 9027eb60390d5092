/*
 * Wraps closed captions in blocks of ATSC A/53 user data and queues them as records, each behind a
 * header, to be read in the order they were added. The queue has no lock of its own, so its
 * callers must keep add, read and clear apart.
 */
#include "video/userdata.h"

#include "pipeline/pipeline.h"

#include <nexus/videodecoder.h>

#include <algorithm>
#include <cstring>

namespace velmo::nexus {

namespace {

constexpr size_t mostRecords = 128;
// The count has the low five bits of a byte that it shares with flags, so 31 is the most it can
// hold.
constexpr size_t tripletsInABlock = 31;
constexpr size_t mostTriplets = 4 * tripletsInABlock;

} // namespace

bool UserDataQueue::add(const Picture &picture)
{
    const AVFrameSideData *captions = av_frame_get_side_data(picture.frame.get(), AV_FRAME_DATA_A53_CC);
    // A second field has the same frame as the first, so its captions would come twice.
    if (!captions || picture.isSecondField || picture.isPreview)
        return false;

    // The codec has taken the triplets out of their blocks; a reader expects them as they were sent.
    NEXUS_UserDataHeader header;
    std::vector<uint8_t> record(sizeof header);
    const size_t triplets = std::min(captions->size / 3, mostTriplets);
    for (size_t first = 0; first < triplets; first += tripletsInABlock) {
        const size_t count = std::min(triplets - first, tripletsInABlock);
        // With 40 triplets there are two blocks, of 31 and 9, marked 0xDF and 0xC9 and 101 and 35
        // bytes long.
        record.insert(record.end(), {'G', 'A', '9', '4', 3, uint8_t(0xC0 | count), 0xFF});
        record.insert(record.end(), captions->data + 3 * first, captions->data + 3 * (first + count));
        record.push_back(0xFF);
    }
    // Taken before the padding, while blockSize is taken after it: a record of 117 bytes is padded
    // to 120.
    header.payloadSize = uint32_t(record.size() - sizeof header);
    record.resize((record.size() + 3) / 4 * 4);
    header.blockSize = uint32_t(record.size());
    header.pts = toPts(picture.time + picture.shift);
    std::memcpy(record.data(), &header, sizeof header);

    if (m_records.size() == mostRecords)
        m_records.pop_front();
    m_records.push_back(std::move(record));
    return true;
}

unsigned UserDataQueue::read(uint8_t *buffer, unsigned capacity)
{
    unsigned size = 0;
    // Stops at the first record that does not fit, even if a later one would, which keeps the
    // order. As size never exceeds capacity, the subtraction cannot wrap.
    for (; !m_records.empty() && m_records.front().size() <= capacity - size; m_records.pop_front()) {
        std::copy(m_records.front().begin(), m_records.front().end(), buffer + size);
        size += unsigned(m_records.front().size());
    }
    return size;
}

} // namespace velmo::nexus

#pragma once

#include "video/picture.h"

#include <deque>
#include <vector>

namespace velmo::nexus {

/// The caption data of the pictures whose time has come, as the records that a caller reads.
class UserDataQueue {
public:
    /// False when the picture has none. The oldest records give way when nobody reads.
    bool add(const Picture &picture);
    /// Takes as many whole records as fit, and answers their size.
    unsigned read(uint8_t *buffer, unsigned capacity);
    void clear() { m_records.clear(); }

private:
    std::deque<std::vector<uint8_t>> m_records;
};

} // namespace velmo::nexus

#pragma once

#include <cstdint>
#include <string>

namespace velmo::psip {

/// Undoes the text compression of ATSC A/65 Annex C: type 1 is for titles, 2 for descriptions. The result is
/// Latin-1; it is empty for another type, and when the bytes end before the text does.
std::string decompress(const uint8_t *data, size_t size, unsigned type);

} // namespace velmo::psip

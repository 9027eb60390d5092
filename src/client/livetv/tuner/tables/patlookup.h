#pragma once

#include <QtGlobal>

#include <chrono>
#include <set>

namespace velmo {

/// The programmes in the PAT of the station on a parser band, for which it waits so long.
std::set<uint> listedPrograms(int parserBand, std::chrono::milliseconds patience);

} // namespace velmo

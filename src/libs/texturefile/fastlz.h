#pragma once

#include <QByteArray>

namespace velmo {

/// Unpacks one FastLZ block of either level. Answers the length of the output, or 0 when the block is
/// damaged or needs more than maxOut bytes.
int fastlz_decompress(const void *input, int length, void *output, int maxOut);

/// Packs the bytes into one block of level 2.
QByteArray fastlz_compress(const QByteArray &input);

} // namespace velmo

#pragma once

/// The forms in which broadcasters' texts come. Pure functions.

#include <QString>

namespace velmo {

/// From the guide library: UTF-8 where the bytes are that, else Latin-1.
QString guideText(const char *text);

/// ATSC A/65 Annex C: table 1 for titles, 2 for descriptions. Empty for another table, and when the bytes end
/// before the text does.
QString atsc_huffman1_to_string(const unsigned char *compressed, uint length, uint table);

/// Table 1 is the code book of 128 characters, any other that of 255. The last three bits say nothing.
QString atsc_huffman2_to_string(const unsigned char *compressed, uint length, uint table);

} // namespace velmo

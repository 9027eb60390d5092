/*
 * Turns broadcasters' texts into strings: plain ones by testing their encoding, packed ones by
 * Huffman decoding. The first packed form is left to the library. The second is decoded here, bit
 * by bit, with one of two code books that are built at first use and do not change afterwards.
 */
#include "atsctext.h"

#include <psip/huffman.h>

#include <vector>

namespace velmo {

namespace {

/// A canonical code: each character's value is that of the one before plus one, and grows with the length.
class CodeBook {
public:
    // Characters whose codes are equally long, in the order of their codes.
    struct Group {
        uint bits;
        std::string characters;
    };

    /// All others below `alphabet` have the longest codes, the highest character first.
    CodeBook(std::vector<Group> groups, uint longest, int alphabet) : m_lookup(1 << longest)
    {
        std::string listed;
        for (const Group &group : groups)
            listed += group.characters;
        groups.push_back({longest, {}});
        for (int character = alphabet - 1; character >= 0; --character)
            if (listed.find(char(character)) == std::string::npos)
                groups.back().characters += char(character);

        // In the book of 128, the space is 000. The next value, 1, is shifted by one bit for the
        // group of four, so "e" is 0010 and "n" 0111. Then 8 is shifted by two, and "r" is 100000.
        uint value = 0;
        uint bits = groups.front().bits;
        for (const Group &group : groups) {
            value <<= group.bits - bits;
            bits = group.bits;
            for (const char character : group.characters)
                m_lookup[value++] = {bits, character};
        }
    }

    /// Both codes are complete, so the bits always match one before they grow too many.
    QString decode(const unsigned char *bytes, size_t length) const
    {
        QString text;
        uint value = 0;
        uint bits = 0;
        // A code begins only while more than three bits are left, since zeros that fill up the
        // last byte would read as spaces. Of 16 bits, the last code may begin at bit 12, counted
        // from 0. One already begun may run to the end, and is dropped if it is still incomplete
        // there.
        for (size_t at = 0, end = 8 * length; at + (bits == 0 ? 3 : 0) < end; ++at) {
            value = value << 1 | (bytes[at / 8] >> (7 - at % 8) & 1);
            // The length must match too, because a prefix can have the value of a shorter code.
            // For 0010 the value is 0 after one and two bits, but the entry there wants three;
            // after four bits it is 2, the entry of "e".
            if (m_lookup[value].bits == ++bits) {
                text += QLatin1Char(m_lookup[value].character);
                value = bits = 0;
            }
        }
        return text;
    }

private:
    struct Entry {
        uint bits = 0;
        char character = 0;
    };

    /// By the code's value, which no two lengths share.
    std::vector<Entry> m_lookup;
};

} // namespace

QString guideText(const char *text)
{
    const QString utf8 = QString::fromUtf8(text);
    // Bytes that are not UTF-8 decode to replacement characters, so encoding them again gives
    // other bytes. A lone E9 fails in this way and is read as Latin-1.
    return utf8.toUtf8() == text ? utf8 : QString::fromLatin1(text);
}

QString atsc_huffman1_to_string(const unsigned char *compressed, uint length, uint table)
{
    return QString::fromLatin1(psip::decompress(compressed, length, table).c_str());
}

QString atsc_huffman2_to_string(const unsigned char *compressed, uint length, uint table)
{
    static const CodeBook Table128({{3, " "},
                                    {4, "etaosn"},
                                    {6, "rilchudpmgyv\n.wf"},
                                    {7, "SbT\"kPACDLMIN:R,"},
                                    {8, "EUFHYV-zx/O?WGB3"},
                                    {9, "1q0!jZ94K*765J8)"},
                                    {10, "(XQ<2'&"}},
                                   11, 128);
    static const CodeBook Table255({{2, " "},
                                    {4, "erna"},
                                    {5, "tosilucd"},
                                    {7, "pmvgh.f\nSAEC'zR\""},
                                    {8, "LIObTNUyDPqV-:,H"},
                                    {9, "MxwBGF0?3/918kj!"},
                                    {10, "65YQ"},
                                    {11, "4X2+*ZJ)"},
                                    {12, "(#WK<7}{`&"}},
                                   13, 255);
    return (table == 1 ? Table128 : Table255).decode(compressed, length);
}

} // namespace velmo

#include "text.h"

#include <psip/huffman.h>

namespace velmo::psip {

namespace {

/// What listings use beyond Latin-1.
constexpr struct {
    uint32_t code;
    const char *standIn;
} standIns[] = {{0x0152, "OE"}, {0x0153, "oe"},   {0x2010, "-"},   {0x2013, "-"},
                {0x2014, "-"},  {0x2018, "'"},    {0x2019, "'"},   {0x201C, "\""},
                {0x201D, "\""}, {0x2022, "\xB7"}, {0x2026, "..."}, {0x2122, "(TM)"}};

void append(std::string &text, uint32_t code)
{
    if (code == 0)
        return;
    if (code <= 0xFF) {
        const bool isControl = code < 0x20 || (code >= 0x7F && code < 0xA0);
        text += isControl ? ' ' : char(code);
        return;
    }
    const char *shown = "?";
    for (const auto &[known, standIn] : standIns)
        if (code == known)
            shown = standIn;
    text += shown;
}

/// One in a form that is not known adds nothing.
void appendSegment(std::string &text, unsigned compression, unsigned mode, transport::Reader bytes)
{
    constexpr unsigned lastPageMode = 0x33;
    constexpr unsigned utf16Mode = 0x3F;
    if (compression != 0) {
        for (const uint8_t character : decompress(bytes.data(), bytes.size(), compression))
            append(text, character);
    } else if (mode == utf16Mode) {
        while (bytes.size() >= 2)
            append(text, bytes.number(2));
    } else if (mode <= lastPageMode) {
        while (bytes.size() >= 1)
            append(text, mode << 8 | bytes.number(1));
    }
}

} // namespace

std::optional<std::string> readText(transport::Reader structure)
{
    std::string chosen;
    for (unsigned strings = structure.size() ? structure.number(1) : 0; strings > 0; --strings) {
        std::string text;
        structure.skip(3); // the language
        for (unsigned segments = structure.number(1); segments > 0; --segments) {
            const unsigned compression = structure.number(1);
            const unsigned mode = structure.number(1);
            appendSegment(text, compression, mode, structure.take(structure.number(1)));
        }
        text.erase(text.find_last_not_of(' ') + 1).erase(0, text.find_first_not_of(' '));
        if (chosen.empty())
            chosen = text;
    }
    return structure.failed() ? std::nullopt : std::optional(chosen);
}

} // namespace velmo::psip

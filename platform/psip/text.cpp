/*
 * Reads text that is split into strings, one for each language, and these into segments, each with
 * its own compression and mode. The segments of a string are joined, cleaned and trimmed, and the
 * first string with anything left is chosen. The later ones are still read, so that a wrong length
 * in them is noticed.
 */
#include "text.h"

#include <psip/huffman.h>

#include <QString>

namespace velmo::psip {

namespace {

/// One in a form that is not known says nothing.
QString readSegment(unsigned compression, unsigned mode, transport::Reader bytes)
{
    constexpr unsigned lastPageMode = 0x33;
    constexpr unsigned utf16Mode = 0x3F;
    if (compression != 0) {
        const std::string text = decompress(bytes.data(), bytes.size(), compression);
        return QString::fromLatin1(text.data(), int(text.size()));
    }
    QString text;
    if (mode == utf16Mode) {
        while (bytes.size() >= 2)
            text += QChar(bytes.number(2));
    } else if (mode <= lastPageMode) {
        // The mode is the high byte: mode 0x03 and byte 0x91 give U+0391.
        while (bytes.size() >= 1)
            text += QChar(mode << 8 | bytes.number(1));
    }
    return text;
}

} // namespace

std::optional<std::string> readText(transport::Reader structure)
{
    QString chosen;
    for (unsigned strings = structure.size() ? structure.number(1) : 0; strings > 0; --strings) {
        QString text;
        structure.skip(3); // the language
        for (unsigned segments = structure.number(1); segments > 0; --segments) {
            const unsigned compression = structure.number(1);
            const unsigned mode = structure.number(1);
            text += readSegment(compression, mode, structure.take(structure.number(1)));
        }
        text.remove(QChar(QChar::Null)).remove(QChar(QChar::ByteOrderMark));
        for (QChar &character : text)
            if (character.category() == QChar::Other_Control)
                character = ' ';
        if (chosen.isEmpty())
            chosen = text.trimmed();
    }
    if (structure.failed())
        return std::nullopt;
    // toLatin1 replaces what it can't express, so only a lossless result equals the original when
    // read back.
    const QByteArray latin1 = chosen.toLatin1();
    return (QString::fromLatin1(latin1) == chosen ? latin1 : chosen.toUtf8()).toStdString();
}

} // namespace velmo::psip

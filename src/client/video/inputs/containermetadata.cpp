/*
 * Holds two independent parsers that share no state and answer malformed input with an empty
 * result. One picks a text codec from the frame's first byte and decodes the rest. The other
 * splits its input into boxes twice, first into descriptors and then into each descriptor's
 * children, and keeps the reference with the highest rate.
 */
#include "containermetadata.h"

#include <basekit/logger.h>
#include <bmedia/bmp4.h>

#include <QTextCodec>
#include <QtEndian>

#include <optional>

namespace velmo {

namespace {

struct Box {
    uint32_t type;
    QByteArray payload;
};

/// Nothing unless the bytes are whole boxes.
std::optional<QVector<Box>> splitIntoBoxes(const QByteArray &bytes)
{
    QVector<Box> boxes;
    batom_cursor rest{reinterpret_cast<const uint8_t *>(bytes.constData()), size_t(bytes.size())};
    while (rest.left > 0) {
        batom_cursor cursor = rest;
        bmp4_box box;
        const size_t header = bmp4_parse_box(&cursor, &box);
        // The size counts the header too, so a box of 20 bytes with a header of 8 has 12 bytes of
        // payload. A size below the header would give a negative payload length, and one above
        // what is left would read past the end.
        if (header == 0 || box.size < header || box.size > rest.left)
            return std::nullopt;
        boxes.append({box.type, QByteArray(reinterpret_cast<const char *>(rest.next + header),
                                           int(box.size - header))});
        rest = {rest.next + box.size, size_t(rest.left - box.size)};
    }
    return boxes;
}

} // namespace

QString decodeId3Text(const QByteArray &frame)
{
    static const char *const encodings[] = {"ISO-8859-1", "UTF-16", "UTF-16BE", "UTF-8"};
    if (frame.isEmpty())
        return {};
    const auto encoding = uchar(frame[0]);
    if (encoding >= std::size(encodings)) {
        logError() << "unsupported encoding" << int(encoding);
        return {};
    }
    // Only the text before the first zero character counts: "ab", a zero and "cd" give "ab".
    return QTextCodec::codecForName(encodings[encoding])->toUnicode(frame.mid(1)).section(QChar(0), 0, 0);
}

QUrl referencedMovie(const QByteArray &rmra)
{
    // A descriptor without a reference or a rate keeps that of the one before.
    QByteArray reference;
    quint32 rate = 0;
    QByteArray best;
    quint32 bestRate = 0;

    // If the outer bytes aren't whole boxes, the loop has nothing to go through and the result is
    // empty.
    for (const Box &descriptor : splitIntoBoxes(rmra).value_or(QVector<Box>())) {
        const auto children = splitIntoBoxes(descriptor.payload);
        if (descriptor.type != BMP4_TYPE('r', 'm', 'd', 'a') || !children) {
            logError()
                << "Invalid Reference Movie Atom as it doesn't contain Reference Movie Descriptor Atom";
            return {};
        }
        for (const Box &child : *children) {
            // Both begin with four bytes of flags; a reference goes on with its type and its size.
            if (child.type == BMP4_TYPE('r', 'd', 'r', 'f'))
                reference = child.payload.mid(12).constData();
            else if (child.type == BMP4_TYPE('r', 'm', 'd', 'r') && child.payload.size() >= 8)
                rate = qFromBigEndian<quint32>(child.payload.constData() + 4);
        }
        // On equal rates the earlier descriptor wins, and a rate of 0 is never chosen: of 500, 900
        // and 900 the second is taken.
        if (rate > bestRate) {
            bestRate = rate;
            best = reference;
        }
    }
    const QUrl url(QString::fromLatin1(best));
    return url.scheme() == "http" || url.scheme() == "https" ? url : QUrl();
}

} // namespace velmo

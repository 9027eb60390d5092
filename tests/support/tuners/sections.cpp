/*
 * Builds broadcast table sections from hexadecimal text and packs them into transport packets of
 * 188 bytes. section() leaves the checksum to withRightCrc(). vctChannel() returns hexadecimal
 * text, not bytes, so that it can go into a body for section(), while packets() takes finished
 * sections.
 */
#include "sections.h"

#include <transport/section.h>

#include <QtEndian>

namespace velmo::test {

QByteArray section(int tableId, int extension, const QByteArray &body, int number, int lastNumber)
{
    const QByteArray bytes = QByteArray::fromHex(body);
    // The length counts what follows it: five header bytes, the body and four of CRC. A body of 10
    // bytes gives b013.
    const QString header = QString::asprintf("%02x b%03x %04x c3 %02x %02x", tableId, bytes.size() + 9,
                                             extension, number, lastNumber);
    return withRightCrc(QByteArray::fromHex(header.toLatin1()) + bytes + "CRC.");
}

QByteArray withRightCrc(QByteArray section)
{
    const size_t size = size_t(section.size() - 4);
    auto *bytes = reinterpret_cast<uint8_t *>(section.data());
    qToBigEndian(transport::crc32(bytes, size), bytes + size);
    return section;
}

QByteArray vctChannel(const QString &name, int major, int minor, int program, int sourceId)
{
    QString hex;
    for (const QChar unit : name.leftJustified(7, QChar()))
        hex += QString::asprintf("%04x", unit.unicode());
    // Major and minor share one number, ten bits for the minor: 7.1 gives f01c01.
    hex += QString::asprintf("f%05x 04 00000000 0001 %04x 0dc2 %04x fc00", major << 10 | minor, program,
                             sourceId);
    return hex.toLatin1();
}

QList<QByteArray> packets(const QList<QByteArray> &sections)
{
    QByteArray bytes;
    QList<int> starts;
    for (const QByteArray &each : sections) {
        starts << bytes.size();
        bytes += each;
    }

    QList<QByteArray> result;
    for (int done = 0; done < bytes.size();) {
        const auto start = std::lower_bound(starts.begin(), starts.end(), done);
        // The distance to the next section that starts at or after this point. With sections of
        // 200 and 50 bytes, the first packet has pointer 0 and takes 183 bytes, the second has
        // pointer 17 and takes the rest.
        const int pointer = start == starts.end() ? INT_MAX : *start - done;
        const bool begins = pointer < 183;
        QByteArray packet =
            QByteArray::fromHex(begins ? "474000" : "470000") + char(0x10 | result.size() % 16);
        if (begins)
            packet += char(pointer);
        // The pointer costs one of the 184 bytes. At a distance of exactly 183 the packet ends
        // with a filling byte, and the section begins in the next one.
        const int count = begins ? 183 : std::min(184, pointer);
        result << (packet + bytes.mid(done, count)).leftJustified(188, '\xFF');
        done += count;
    }
    return result;
}

} // namespace velmo::test

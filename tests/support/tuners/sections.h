#pragma once

/// Broadcast tables written byte by byte, and a tuner service that takes them without a tuner.

#include "livetv/tuner/tvtunerservicenull.h"

#include <QByteArray>

namespace velmo::test {

/// Header, body and CRC. Bodies are in hexadecimal, here and below; blanks don't count.
QByteArray section(int tableId, int extension, const QByteArray &body, int number = 0, int lastNumber = 0);
/// Puts the right CRC into the last four bytes.
QByteArray withRightCrc(QByteArray section);
/// One entry of a VCT's body; the name is padded with zeros.
QByteArray vctChannel(const QString &name, int major, int minor, int program, int sourceId);

/// The sections back to back in as many packets as they need, as a multiplexer packs them.
QList<QByteArray> packets(const QList<QByteArray> &sections);

/// Notes what the table callbacks ask of it.
class NotingService : public TVTunerServiceNull {
public:
    NotingService() : TVTunerServiceNull(0) { m_scanning = true; }

    uint frequency() override { return 533'000'000; }
    bool hasFilter(uint pid) override { return pid == patPid; }
    bool addFilter(FilterType, uint, uint pid, bool, bool) override
    {
        filters << pid;
        return true;
    }
    void filterScanned(uint pid, uint) override { scannedPids << pid; }
    bool videoPIDIsScrambled(int pid) override { return pid == scrambledPid; }

    using TVTunerService::m_scanSettings;
    using TVTunerService::resetTransponder;

    QList<uint> filters;
    QList<uint> scannedPids;
    int scrambledPid = -1;
};

} // namespace velmo::test

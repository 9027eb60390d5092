#pragma once

#include "sectionassembler.h"

struct dvbpsi_s;

namespace velmo {

class TVTunerService;

/// Reads one table from the packets of its PID into a tuner service, with libdvbpsi. The library never sees a
/// packet from the air: only sections that have passed isSoundSection(), packed anew. Used by one thread.
class TableDecoder {
public:
    enum Table { Pat, Pmt, Vct, Mgt };

    /// Only a PMT has a programme.
    TableDecoder(TVTunerService &service, Table table, unsigned program = 0);
    ~TableDecoder();
    TableDecoder(const TableDecoder &) = delete;
    TableDecoder &operator=(const TableDecoder &) = delete;

    /// False when the library refused; then it reads nothing.
    bool attached() const { return m_attached; }
    /// When this completes the table, the service hears of it before the call returns.
    void push(const uint8_t *packet) { m_assembler.push(packet); }
    /// The same with a section that was put together elsewhere.
    void push(const Section &section);

private:
    bool attach(TVTunerService &service, unsigned program);
    bool wants(uint8_t tableId) const;

    const Table m_table;
    dvbpsi_s *const m_handle;
    const bool m_attached;
    SectionAssembler m_assembler;
    uint8_t m_continuity = 0;
};

} // namespace velmo

#pragma once

#include "mxl603bus.h"

namespace velmo {

/// A run of accesses to one chip that carries on after a failure and gathers the statuses.
class Registers {
public:
    explicit Registers(uint8_t address) : m_address(address) {}

    MxL603Status status() const { return m_status; }
    void add(MxL603Status status) { m_status |= status; }

    /// 0 when it fails.
    unsigned read(uint8_t reg)
    {
        uint8_t value = 0;
        add(MxLWare603_OEM_ReadRegister(m_address, reg, &value));
        return value;
    }

    void write(uint8_t reg, unsigned value)
    {
        add(MxLWare603_OEM_WriteRegister(m_address, reg, uint8_t(value)));
    }
    void modify(uint8_t reg, unsigned keep, unsigned set) { write(reg, (read(reg) & keep) | set); }
    /// Every run ends on page 0.
    void selectPage(unsigned page) { write(0x00, page); }

private:
    const uint8_t m_address;
    MxL603Status m_status = MxL603Success;
};

} // namespace velmo

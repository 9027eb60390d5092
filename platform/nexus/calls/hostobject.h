#pragma once

#include "board/board.h"
#include "core/handles.h"

namespace velmo::nexus {

/// What a handle stands for when only the host process can have it.
struct HostObject : Object {
    const std::shared_ptr<Board> board = Board::instance();
};

/// Reads a value from the registers through a handle; for a wrong handle it is the default one.
template <class Kind, class Value, class Read>
NEXUS_Error readRegisters(const void *handle, Value *value, Read read)
{
    const auto object = handles::find<Kind>(handle);
    if (value)
        *value = object ? read(object->board->registers.get()) : Value();
    return object && value ? NEXUS_SUCCESS : NEXUS_INVALID_PARAMETER;
}

/// Changes the registers through a handle. The change answers false, and leaves them alone, to refuse.
template <class Kind, class Change>
NEXUS_Error writeRegisters(const void *handle, Change change)
{
    bool accepted = false;
    if (const auto object = handles::find<Kind>(handle))
        object->board->registers.update([&](Registers &registers) { accepted = change(registers); });
    return accepted ? NEXUS_SUCCESS : NEXUS_INVALID_PARAMETER;
}

/// Opens a handle when the board is here and the change, which claims the unit, accepts.
template <class Handle, class Kind, class Change>
Handle openWithRegisters(std::shared_ptr<Kind> object, Change change)
{
    bool accepted = false;
    if (object->board)
        object->board->registers.update([&](Registers &registers) { accepted = change(registers); });
    return accepted ? handles::add<Handle>(std::move(object)) : nullptr;
}

} // namespace velmo::nexus

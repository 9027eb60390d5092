#pragma once

/// Atoms are borrowed ranges of bytes; a cursor reads through one without ever leaving it.

#include <cstddef>
#include <cstdint>

struct balloc_iface {
    void *(*allocate)(size_t size);
    void (*release)(void *memory);
};
/// The process's heap.
extern const balloc_iface *const bkni_alloc;

using batom_factory_t = struct batom_factory *;
using batom_t = struct batom *;

struct batom_cursor {
    const uint8_t *next = nullptr;
    size_t left = 0;
};

/// A factory of at most that many atoms at a time.
batom_factory_t batom_factory_create(const balloc_iface *allocator, size_t atoms);
/// Takes the atoms that were not released with it.
void batom_factory_destroy(batom_factory_t factory);

/// Null when the factory has no atom left.
batom_t batom_from_range(batom_factory_t factory, const void *data, size_t size);
void batom_release(batom_t atom);
void batom_cursor_from_atom(batom_cursor *cursor, batom_t atom);

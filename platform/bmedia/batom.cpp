/*
 * Hands out atoms, which refer to memory of the caller, from a pool of fixed size. One allocation
 * holds the factory and its atoms; batom_from_range takes the first unused atom and batom_release
 * clears it for reuse. Destroying the factory therefore ends its atoms too.
 */
#include <bmedia/batom.h>

#include <algorithm>
#include <cstdlib>
#include <memory>

struct batom {
    bool used = false;
    batom_cursor range;
};

/// Its atoms lie right behind it.
struct batom_factory {
    const balloc_iface *allocator;
    size_t count;

    batom *begin() { return reinterpret_cast<batom *>(this + 1); }
    batom *end() { return begin() + count; }
};

static const balloc_iface heap{std::malloc, std::free};
const balloc_iface *const bkni_alloc = &heap;

batom_factory_t batom_factory_create(const balloc_iface *allocator, size_t atoms)
{
    void *memory = allocator->allocate(sizeof(batom_factory) + atoms * sizeof(batom));
    if (!memory)
        return nullptr;
    auto *factory = new (memory) batom_factory{allocator, atoms};
    std::uninitialized_default_construct(factory->begin(), factory->end());
    return factory;
}

void batom_factory_destroy(batom_factory_t factory)
{
    if (factory)
        factory->allocator->release(factory);
}

// The address is stored as given, so the data has to outlive the atom and the cursors made from
// it.
batom_t batom_from_range(batom_factory_t factory, const void *data, size_t size)
{
    if (!factory)
        return nullptr;
    batom *atom =
        std::find_if(factory->begin(), factory->end(), [](const batom &each) { return !each.used; });
    // Every atom is in use; the pool does not grow.
    if (atom == factory->end())
        return nullptr;
    *atom = {true, {static_cast<const uint8_t *>(data), size}};
    return atom;
}

void batom_release(batom_t atom)
{
    if (atom)
        *atom = {};
}

void batom_cursor_from_atom(batom_cursor *cursor, batom_t atom)
{
    *cursor = atom ? atom->range : batom_cursor{};
}

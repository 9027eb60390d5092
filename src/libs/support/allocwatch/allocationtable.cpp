#include "allocationtable.h"

pthread_spinlock_t g_mallocInfolock;

namespace allocationTable {
namespace {

constexpr int bucketCount = 1020;
tpdf_MallocInfo *g_buckets[bucketCount];

struct Lock {
    Lock() { pthread_spin_lock(&g_mallocInfolock); }
    ~Lock() { pthread_spin_unlock(&g_mallocInfolock); }
};

tpdf_MallocInfo *&bucketOf(void *address)
{
    return g_buckets[(uint64_t(uintptr_t(address)) >> 3) * 0x9E3779B1 % bucketCount];
}

void push(tpdf_MallocInfo *&list, tpdf_MallocInfo *record)
{
    record->next = list;
    list = record;
}

tpdf_MallocInfo *pop(tpdf_MallocInfo *&list)
{
    tpdf_MallocInfo *record = list;
    list = record->next;
    return record;
}

} // namespace

void initialize()
{
    pthread_spin_init(&g_mallocInfolock, PTHREAD_PROCESS_SHARED);
    // Or a child could inherit the lock from a thread that it doesn't have.
    const auto unlock = [] { pthread_spin_unlock(&g_mallocInfolock); };
    pthread_atfork([] { pthread_spin_lock(&g_mallocInfolock); }, unlock, unlock);
}

void insert(tpdf_MallocInfo *record)
{
    const Lock lock;
    push(bucketOf(record->address), record);
}

tpdf_MallocInfo *take(void *address)
{
    const Lock lock;
    for (tpdf_MallocInfo **link = &bucketOf(address); *link; link = &(*link)->next) {
        if ((*link)->address == address)
            return pop(*link);
    }
    return nullptr;
}

tpdf_MallocInfo *takeAll()
{
    const Lock lock;
    tpdf_MallocInfo *all = nullptr;
    for (tpdf_MallocInfo *&bucket : g_buckets) {
        while (bucket)
            push(all, pop(bucket));
    }
    return all;
}

} // namespace allocationTable

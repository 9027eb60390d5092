#include "leakreport.h"

#include "allocationtable.h"

#include <algorithm>
#include <cstdlib>
#include <cxxabi.h>
#include <dlfcn.h>
#include <map>
#include <vector>

namespace {

constexpr char separator[] = "\n------------------------------------------------------------\n";

/// The allocations of one call stack.
struct tpdf_MallocInfoEx {
    const tpdf_MallocInfo *representative = nullptr;
    uint32_t totalBytes = 0;
};

std::vector<tpdf_MallocInfoEx> groupByStack(const std::map<void *, const tpdf_MallocInfo *> &leaks)
{
    std::map<uint64_t, tpdf_MallocInfoEx> byHash;
    for (const auto &[address, record] : leaks) {
        tpdf_MallocInfoEx &group = byHash[record->stackHash];
        group.totalBytes += record->size;
        if (!group.representative || record->size > group.representative->size)
            group.representative = record;
    }
    std::vector<tpdf_MallocInfoEx> groups;
    for (const auto &[hash, group] : byHash)
        groups.push_back(group);
    std::sort(groups.begin(), groups.end(),
              [](auto &one, auto &other) { return one.totalBytes > other.totalBytes; });
    return groups;
}

void writeFrame(FILE *file, int index, void *address)
{
    Dl_info place = {};
    dladdr(address, &place);
    const char *name = place.dli_sname ? place.dli_sname : "";
    const size_t offset = size_t(address) - size_t(place.dli_sname ? place.dli_saddr : place.dli_fbase);
    char *readable = abi::__cxa_demangle(name, nullptr, nullptr, nullptr);
    std::fprintf(file, "% 2d: %p <%s+0x%zx> (%s)\n", index, address, readable ? readable : name, offset,
                 place.dli_fname ? place.dli_fname : "");
    std::free(readable);
}

} // namespace

void writeLeakReport(FILE *file, const tpdf_MallocInfo *records)
{
    // The list has an address's records oldest first; the newest is the one that is still true.
    std::map<void *, const tpdf_MallocInfo *> leaks;
    for (; records; records = records->next)
        leaks[records->address] = records;

    std::fprintf(file, "Memory leak report begin %s", separator);
    std::fprintf(file, "Total leaks detected: %ld %s", long(leaks.size()), separator);
    for (const auto &[record, totalBytes] : groupByStack(leaks)) {
        if (record->frameCount < 2)
            continue;
        std::fprintf(file, "Stack hash 0x%llx, total leaks per hash %u bytes\n",
                     static_cast<unsigned long long>(record->stackHash), totalBytes);
        for (int index = 1; index < record->frameCount; ++index)
            writeFrame(file, index, record->frames[index]);
        std::fputs(separator, file);
    }
}

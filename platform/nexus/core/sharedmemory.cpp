/*
 * Gives out mappings of sealed anonymous files that processes share through a descriptor: a new
 * block is sized and sealed, then goes through the same checks and mapping as a received one.
 */
#include "core/sharedmemory.h"

#include "core/log.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>

namespace velmo::nexus {

std::shared_ptr<SharedMemory> SharedMemory::create(const char *name, size_t size)
{
    const FileDescriptor file(memfd_create(name, MFD_CLOEXEC | MFD_ALLOW_SEALING));
    // The size comes first, because these seals forbid any later resizing as well as further
    // seals.
    if (!file || ftruncate(file.get(), off_t(size)) != 0 ||
        fcntl(file.get(), F_ADD_SEALS, F_SEAL_SHRINK | F_SEAL_GROW | F_SEAL_SEAL) != 0) {
        logSystemFailure(std::string("cannot create shared memory for ") + name);
        return nullptr;
    }
    return map(file.get(), size);
}

std::shared_ptr<SharedMemory> SharedMemory::map(int descriptor, size_t size)
{
    // The object keeps its own duplicate, so its descriptor outlives the caller's.
    FileDescriptor file(fcntl(descriptor, F_DUPFD_CLOEXEC, 0));
    const int seals = fcntl(file.get(), F_GET_SEALS);
    struct stat status {};
    // Without the shrink seal another process could truncate the file, and touching a lost page
    // would raise SIGBUS here.
    if (seals < 0 || !(seals & F_SEAL_SHRINK) || fstat(file.get(), &status) != 0 ||
        size_t(status.st_size) < size) {
        logFailure("refusing shared memory that is not sealed or too small");
        return nullptr;
    }
    void *data = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_POPULATE, file.get(), 0);
    if (data == MAP_FAILED) {
        logSystemFailure("cannot map shared memory");
        return nullptr;
    }
    return std::shared_ptr<SharedMemory>(new SharedMemory(std::move(file), data, size));
}

SharedMemory::SharedMemory(FileDescriptor file, void *data, size_t size)
    : m_file(std::move(file)), m_data(data), m_size(size)
{
}

SharedMemory::~SharedMemory()
{
    munmap(m_data, m_size);
}

} // namespace velmo::nexus

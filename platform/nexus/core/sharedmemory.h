#pragma once

#include "core/filedescriptor.h"

#include <cstddef>
#include <memory>

namespace velmo::nexus {

/// Memory that several processes map. It is sealed against resizing, so that no process can pull it from
/// under another.
class SharedMemory {
public:
    /// Zeroed, with its pages in place. Null on failure.
    static std::shared_ptr<SharedMemory> create(const char *name, size_t size);
    /// Maps what another process created; the descriptor stays the caller's. Null unless it is sealed and
    /// holds at least this much.
    static std::shared_ptr<SharedMemory> map(int descriptor, size_t size);

    SharedMemory(const SharedMemory &) = delete;
    ~SharedMemory();

    void *data() const { return m_data; }
    size_t size() const { return m_size; }
    int descriptor() const { return m_file.get(); }

private:
    SharedMemory(FileDescriptor file, void *data, size_t size);

    FileDescriptor m_file;
    void *m_data;
    size_t m_size;
};

} // namespace velmo::nexus

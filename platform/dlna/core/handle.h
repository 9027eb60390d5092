#pragma once

#include <atomic>
#include <cstdint>

namespace velmo::bdlna {

/// A handle is a number that is never given twice, and is only ever compared.
template <typename T>
T *newHandle()
{
    static std::atomic<std::uintptr_t> last{0};
    return reinterpret_cast<T *>(++last);
}

} // namespace velmo::bdlna

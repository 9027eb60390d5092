#include "callstack.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <unistd.h>

namespace velmo {
namespace {

void *programCounter([[maybe_unused]] const ucontext_t &context)
{
#if defined(__x86_64__)
    return reinterpret_cast<void *>(context.uc_mcontext.gregs[REG_RIP]);
#elif defined(__aarch64__) || defined(__mips__)
    return reinterpret_cast<void *>(context.uc_mcontext.pc);
#else
    return nullptr;
#endif
}

} // namespace

void CallStack::capture(const ucontext_t *context)
{
    m_count = backtrace(m_frames, capacity);
    if (!context)
        return;
    // The frames above the interrupted place are the signal handler's own.
    void **const end = m_frames + m_count;
    void **const interrupted = std::find(m_frames, end, programCounter(*context));
    if (interrupted != end)
        m_count = int(std::move(interrupted, end, m_frames) - m_frames);
}

void CallStack::write(int file, Names names) const
{
    for (int index = 0; index < m_count; ++index) {
        Dl_info place = {};
        dladdr(m_frames[index], &place);
        // A function without a public name is given by its offset in the module, as addr2line takes it.
        const char *name = place.dli_sname ? place.dli_sname : "";
        const void *start = place.dli_sname ? place.dli_saddr : place.dli_fbase;
        char *readable = names == Readable ? abi::__cxa_demangle(name, nullptr, nullptr, nullptr) : nullptr;
        writeFormatted(file, "% 2d: %p <%.1500s+0x%zx> (%s)\n", index + 1, m_frames[index],
                       readable ? readable : name, size_t(m_frames[index]) - size_t(start),
                       place.dli_fname ? place.dli_fname : "");
        if (readable)
            std::free(readable);
    }
}

void writeFormatted(int file, const char *format, ...)
{
    char text[2001];
    va_list arguments;
    va_start(arguments, format);
    const int length = std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    [[maybe_unused]] const ssize_t written = ::write(file, text, std::clamp(length, 0, int(sizeof text) - 1));
}

} // namespace velmo

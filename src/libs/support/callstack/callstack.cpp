/*
 * Collects a thread's return addresses with backtrace and turns each into a line of text by way of
 * dladdr. For a signal, capture notes the interrupted address and then has addCallers find that
 * address in a full backtrace and take what follows it. If that fails, it steps the saved
 * registers back to the caller and tries once more. write and text share describeFrame, but write
 * sends each line straight to a descriptor while text gathers them in a string.
 */
#include "callstack.h"

#include <algorithm>
#include <csignal>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <fcntl.h>
#include <filesystem>
#include <iterator>
#include <map>
#include <sys/syscall.h>
#include <unistd.h>

namespace velmo {
namespace {

#if defined(__x86_64__)
void *programCounter(const mcontext_t &registers)
{
    return reinterpret_cast<void *>(registers.gregs[REG_RIP]);
}

void returnToCaller(mcontext_t &registers)
{
    // After a call to a wild address the callee has pushed nothing yet, so the return address
    // still lies on top of the stack and is popped as a ret would do.
    registers.gregs[REG_RIP] = *reinterpret_cast<greg_t *>(registers.gregs[REG_RSP]);
    registers.gregs[REG_RSP] += sizeof(greg_t);
}
#elif defined(__aarch64__)
void *programCounter(const mcontext_t &registers)
{
    return reinterpret_cast<void *>(registers.pc);
}

void returnToCaller(mcontext_t &registers)
{
    // The call left its return address in the link register, x30, so the stack stays as it is.
    registers.pc = registers.regs[30];
}
#elif defined(__mips__)
void *programCounter(const mcontext_t &registers)
{
    return reinterpret_cast<void *>(registers.pc);
}

void returnToCaller(mcontext_t &registers)
{
    registers.pc = registers.gregs[31];
}
#endif

/// Lets the kernel try the address, which answers with an error where the program would fault.
bool isReadable(const void *address)
{
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0)
        return true;
    // One byte always fits into the new, empty pipe, so this can't block. Without a pipe the
    // address counts as readable and the unwinder is tried anyway.
    const bool readable = syscall(SYS_write, ends[1], address, 1) == 1;
    close(ends[0]);
    close(ends[1]);
    return readable;
}

using Line = char[2001];

void describeFrame(Line &line, int number, const void *address, CallStack::Names names)
{
    Dl_info place;
    if (!dladdr(address, &place)) {
        std::snprintf(line, sizeof line, "% 2d: %p <+> ([%p])\n", number, address, address);
        return;
    }
    // A function without a public name is given by its offset in the module, as addr2line takes it.
    const char *name = place.dli_sname ? place.dli_sname : "";
    const void *start = place.dli_sname ? place.dli_saddr : place.dli_fbase;
    // The result is null for names that aren't mangled, such as those of C functions, and the raw
    // name is printed then. Demangling allocates, which Mangled avoids.
    char *readable =
        names == CallStack::Readable ? abi::__cxa_demangle(name, nullptr, nullptr, nullptr) : nullptr;
    std::snprintf(line, sizeof line, "% 2d: %p <%.1500s+0x%zx> (%s)\n", number, address,
                  readable ? readable : name, size_t(address) - size_t(start), place.dli_fname);
    if (readable)
        std::free(readable);
}

} // namespace

void CallStack::capture(ucontext_t *context)
{
    if (!context) {
        m_count = backtrace(m_frames, capacity);
        return;
    }
    mcontext_t &registers = context->uc_mcontext;
    // The unwinder reads the registers from this very context, so they are changed in place and
    // put back at the end. Otherwise a handler that returns would resume in the caller.
    const mcontext_t interrupted = registers;
    m_frames[0] = programCounter(registers);
    m_count = 1;

    // The unwinder can't step out of a call to a wild address, so it is shown the caller instead.
    if (!addCallers()) {
        returnToCaller(registers);
        // A failed addCallers leaves m_count at 1, so the caller becomes the second frame.
        m_frames[m_count++] = programCounter(registers);
        addCallers();
    }
    registers = interrupted;
}

bool CallStack::addCallers()
{
    void *const last = m_frames[m_count - 1];
    if (!isReadable(last))
        return false;

    // The frames above the interrupted place are the signal handler's own.
    constexpr int handlerFrames = 16;
    void *all[handlerFrames + capacity];
    void **const end = all + backtrace(all, std::size(all));
    void **const frame = std::find(all, end, last);
    // If 20 addresses are found and the last known one is at index 4, 15 callers follow. If it
    // isn't found, frame equals end and the count is -1, which fails like an outermost frame with
    // its 0.
    const ptrdiff_t count = std::min<ptrdiff_t>(end - frame - 1, capacity - m_count);
    if (count <= 0)
        return false;
    std::copy_n(frame + 1, count, m_frames + m_count);
    m_count += count;
    return true;
}

void CallStack::write(int file, Names names) const
{
    for (int index = 0; index < m_count; ++index) {
        Line line;
        describeFrame(line, index + 1, m_frames[index], names);
        writeFormatted(file, "%s", line);
    }
}

std::string CallStack::text() const
{
    std::string lines;
    for (int index = 0; index < m_count; ++index) {
        Line line;
        describeFrame(line, index + 1, m_frames[index], Readable);
        lines += line;
    }
    return lines;
}

void giveHandlersTheirOwnStack()
{
    static char memory[128 << 10];
    stack_t stack = {};
    stack.ss_sp = memory;
    stack.ss_size = sizeof memory;
    sigaltstack(&stack, nullptr);
}

void removeOldReports(const std::string &prefix)
{
    constexpr size_t kept = 5;
    // Sorted by write time, so the oldest come first and are removed first; reports of the same
    // time are all kept apart.
    std::multimap<std::filesystem::file_time_type, std::filesystem::path> reports;
    std::error_code ignored;
    for (const auto &file : std::filesystem::directory_iterator("/tmp", ignored)) {
        if (file.path().filename().string().rfind(prefix, 0) == 0)
            reports.emplace(file.last_write_time(ignored), file.path());
    }
    for (; reports.size() > kept; reports.erase(reports.begin()))
        std::filesystem::remove(reports.begin()->second, ignored);
}

void writeFormatted(int file, const char *format, ...)
{
    char text[2001];
    va_list arguments;
    va_start(arguments, format);
    const int length = std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    // vsnprintf returns the length the whole text would have had: 2500 is cut to 2000 here, and a
    // negative error writes nothing.
    [[maybe_unused]] const ssize_t written = ::write(file, text, std::clamp(length, 0, int(sizeof text) - 1));
}

} // namespace velmo

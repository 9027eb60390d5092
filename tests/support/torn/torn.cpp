// Preloaded into a program, it makes a drive go bad: of a file whose name begins with "torn", only the first
// 200,000 bytes can be read.

#include <dlfcn.h>

#include <cstdio>
#include <filesystem>

size_t fread(void *buffer, size_t size, size_t count, FILE *file)
{
    static const auto read = reinterpret_cast<decltype(&fread)>(dlsym(RTLD_NEXT, "fread"));
    std::error_code none;
    const auto path = std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(fileno(file)), none);
    if (path.filename().string().rfind("torn", 0) != 0 || ftell(file) < 200'000)
        return read(buffer, size, count, file);
    fputc(0, file); // Refused, since it is open for reading: that leaves the mark of an error.
    return 0;
}

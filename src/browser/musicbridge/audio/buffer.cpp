#include "buffer.h"

#include <algorithm>
#include <fstream>

void SimpleBuffer::read(char *destination, unsigned offset, unsigned length) const
{
    if (offset <= used_bytes && length <= used_bytes - offset)
        std::copy_n(storage_block.data() + offset, length, destination);
}

void SimpleBuffer::write(const char *source, unsigned length)
{
    if (!hasEnoughSpace(length))
        return;
    std::copy_n(source, length, storage_block.data() + used_bytes);
    used_bytes += length;
}

void SimpleBuffer::writeToFile(const char *path) const
{
    if (std::ofstream file(path, std::ios::binary); file)
        file.write(storage_block.data(), used_bytes);
    else
        printf("Could not open file: %s\n", path);
}

#pragma once

#include <memory>
#include <vector>

/// Bytes that are appended, and read from any place. A request beyond the bounds copies nothing.
class Buffer {
public:
    virtual ~Buffer() = default;
    virtual void read(char *destination, unsigned offset, unsigned length) const = 0;
    virtual void write(const char *source, unsigned length) = 0;
    virtual unsigned getSize() const = 0;
    virtual unsigned getSpace() const = 0;
    /// False also for a read that would end with the last byte.
    virtual bool canRead(unsigned offset, unsigned length) const = 0;
    virtual void writeToFile(const char *path) const = 0;

    bool hasEnoughSpace(unsigned length) const { return getSpace() >= length; }
};

class SimpleBuffer : public Buffer {
public:
    explicit SimpleBuffer(unsigned capacity) : storage_block(capacity) {}

    void read(char *destination, unsigned offset, unsigned length) const override;
    void write(const char *source, unsigned length) override;
    unsigned getSize() const override { return unsigned(storage_block.size()); }
    unsigned getSpace() const override { return getSize() - used_bytes; }
    bool canRead(unsigned offset, unsigned length) const override
    {
        return offset < used_bytes && length < used_bytes - offset;
    }
    void writeToFile(const char *path) const override;

private:
    std::vector<char> storage_block;
    unsigned used_bytes = 0;
};

struct BufferFactory {
    static std::unique_ptr<Buffer> createBuffer(unsigned capacity)
    {
        return std::make_unique<SimpleBuffer>(capacity);
    }
};

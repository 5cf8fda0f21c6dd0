// Bytes that can be read at any offset: a file on disk, or the decrypted content of a container.
#pragma once

#include <cstddef>
#include <cstdint>

namespace securefilesystem
{

/// Not thread-safe. To read the same file on several threads, create a source for each thread. This is cheap.
class ByteSource
{
public:
    virtual ~ByteSource() = default;

    virtual std::uint64_t GetSize() const = 0;

    /// Reads exactly `length` bytes, or throws `FileAccessError`.
    virtual void ReadAt(std::uint64_t offset, void* buffer, std::size_t length) = 0;

    template <typename Value>
    Value ReadValue(std::uint64_t offset)
    {
        Value value;
        ReadAt(offset, &value, sizeof value);
        return value;
    }

protected:
    /// Throws `FileAccessError` if a part of this range is beyond the end.
    void RequireRange(std::uint64_t offset, std::uint64_t length) const;
};

} // namespace securefilesystem

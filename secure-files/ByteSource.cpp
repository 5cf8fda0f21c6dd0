/*
 * Lets sources reject a read beyond their end.
 */
#include "ByteSource.h"

#include "SecureFileErrors.h"

namespace securefilesystem
{

void ByteSource::RequireRange(std::uint64_t offset, std::uint64_t length) const
{
    const auto size = GetSize();
    // Subtracts instead of adding, because `offset + length` could overflow and pass the check.
    if (offset > size || length > size - offset)
        throw FileAccessError("The file is shorter than it should be.");
}

} // namespace securefilesystem

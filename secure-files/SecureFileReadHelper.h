// Reads and decrypts a container. docs/containers.md describes the format.
#pragma once

#include "ByteSource.h"
#include "Keys.h"
#include "SecureFileErrors.h"

#include <array>
#include <memory>

namespace securefilesystem::container
{

/// The data that is needed to read a container. Keep it if you open the container several times, because decrypting the
/// file key is slow.
struct UnsealedContainer
{
    std::uint64_t contentOffset = 0;
    std::uint64_t contentSize = 0;
    std::array<std::uint8_t, 32> fileKey{};
    std::array<std::uint8_t, 32> digest{};
};

/// Returns true if the file begins like a container.
bool IsContainer(ByteSource& file);

/// Only reads the header and the trailer of the container. Throws `KeyError` if the key is wrong, and `FileAccessError`
/// if this isn't a container or if it is damaged.
UnsealedContainer UnsealContainer(ByteSource& file, ByteView publicKey);

class SecureFileReadHelper final : public ByteSource
{
public:
    /// Throws the same exceptions as UnsealContainer().
    SecureFileReadHelper(const std::shared_ptr<ByteSource>& containerFile, ByteView publicKey);
    SecureFileReadHelper(std::shared_ptr<ByteSource> containerFile, const UnsealedContainer& unsealed);
    ~SecureFileReadHelper() override;

    std::uint64_t GetSize() const override;
    void ReadAt(std::uint64_t offset, void* buffer, std::size_t length) override;

    /// Reads the whole content, and compares its hash with the one in the container. Returns false if they differ, or
    /// if there is any error. After a success, it returns true without reading the content again.
    bool VerifyIntegrity();

private:
    struct Cipher;

    std::shared_ptr<ByteSource> file;
    UnsealedContainer container;
    std::unique_ptr<Cipher> cipher;
    bool verified = false;
};

} // namespace securefilesystem::container

// Reads a container (docs/containers.md): its decrypted content as a byte source.
#pragma once

#include "ByteSource.h"
#include "Keys.h"
#include "SecureFileErrors.h"

#include <array>
#include <memory>

namespace securefilesystem::container
{

/// What opening a container with its key yields. Kept, it saves later readers the RSA operation.
struct UnsealedContainer
{
    std::uint64_t contentOffset = 0;
    std::uint64_t contentSize = 0;
    std::array<std::uint8_t, 32> fileKey{};
    std::array<std::uint8_t, 32> digest{};
};

/// Whether the file begins like a container.
bool IsContainer(ByteSource& file);

/// Reads header and trailer only. Throws KeyError for a wrong key, FileAccessError for a foreign or damaged file.
UnsealedContainer UnsealContainer(ByteSource& file, ByteView publicKey);

class SecureFileReadHelper final : public ByteSource
{
public:
    /// Throws like `UnsealContainer`.
    SecureFileReadHelper(const std::shared_ptr<ByteSource>& containerFile, ByteView publicKey);
    SecureFileReadHelper(std::shared_ptr<ByteSource> containerFile, const UnsealedContainer& unsealed);
    ~SecureFileReadHelper() override;

    std::uint64_t GetSize() const override;
    void ReadAt(std::uint64_t offset, void* buffer, std::size_t length) override;

    /// Hashes the whole content; false on any error too. A success is remembered.
    bool VerifyIntegrity();

private:
    struct Cipher;

    std::shared_ptr<ByteSource> file;
    UnsealedContainer container;
    std::unique_ptr<Cipher> cipher;
    bool verified = false;
};

} // namespace securefilesystem::container

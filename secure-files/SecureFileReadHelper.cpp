#include "SecureFileReadHelper.h"

#include "ContainerFormat.h"

#include <cryptopp/sha.h>

namespace securefilesystem::container
{
namespace
{

constexpr std::uint64_t hashChunkSize = 1024 * 1024;

Digest hashAll(ByteSource& content)
{
    CryptoPP::SHA256 hash;
    Bytes chunk;
    for (std::uint64_t offset = 0; offset < content.GetSize(); offset += chunk.size())
    {
        chunk.resize(std::min(hashChunkSize, content.GetSize() - offset));
        content.ReadAt(offset, chunk.data(), chunk.size());
        hash.Update(chunk.data(), chunk.size());
    }
    Digest digest;
    hash.Final(digest.data());
    return digest;
}

} // namespace

bool IsContainer(ByteSource& file)
{
    return file.GetSize() >= sizeof containerMagic && file.ReadValue<std::array<char, 4>>(0) == containerMagic;
}

UnsealedContainer UnsealContainer(ByteSource& file, ByteView publicKey)
{
    if (!IsContainer(file))
        throw FileAccessError("The file is not a container.");

    const auto header = file.ReadValue<Header>(0);
    if (header.version != containerVersion)
        throw FileAccessError("The container has an unknown version.");

    const std::uint64_t contentOffset = sizeof header + header.sealedKeyLength;
    if (file.GetSize() < contentOffset + sizeof(Trailer))
        throw FileAccessError("The container is incomplete.");

    Bytes sealedKey(header.sealedKeyLength);
    file.ReadAt(sizeof header, sealedKey.data(), sealedKey.size());
    const auto contentEnd = file.GetSize() - sizeof(Trailer);
    const auto trailer = file.ReadValue<Trailer>(contentEnd);
    if (trailer.contentLength != contentEnd - contentOffset ||
        trailer.checkValue != computeCheckValue(header, sealedKey, trailer))
        throw FileAccessError("The container is incomplete or damaged.");

    UnsealedContainer container{contentOffset, trailer.contentLength, {}, trailer.digest};
    const auto fileKey = crypto::keys::Unseal(sealedKey, publicKey);
    if (fileKey.size() != container.fileKey.size())
        throw FileAccessError("The container's file key has the wrong length.");
    std::ranges::copy(fileKey, container.fileKey.begin());
    return container;
}

struct SecureFileReadHelper::Cipher
{
    explicit Cipher(const FileKey& key) : keyStream(key) {}

    ContentCipher keyStream;
    std::uint64_t position = 0;
};

SecureFileReadHelper::SecureFileReadHelper(const std::shared_ptr<ByteSource>& containerFile, ByteView publicKey)
    : SecureFileReadHelper(containerFile, UnsealContainer(*containerFile, publicKey))
{
}

SecureFileReadHelper::SecureFileReadHelper(std::shared_ptr<ByteSource> containerFile, const UnsealedContainer& unsealed)
    : file(std::move(containerFile)), container(unsealed), cipher(std::make_unique<Cipher>(unsealed.fileKey))
{
}

SecureFileReadHelper::~SecureFileReadHelper() = default;

std::uint64_t SecureFileReadHelper::GetSize() const
{
    return container.contentSize;
}

void SecureFileReadHelper::ReadAt(std::uint64_t offset, void* buffer, std::size_t length)
{
    RequireRange(offset, length);
    if (length == 0)
        return;
    file->ReadAt(container.contentOffset + offset, buffer, length);

    if (cipher->position != offset)
        cipher->keyStream.Seek(offset);
    cipher->keyStream.ProcessString(static_cast<std::uint8_t*>(buffer), length);
    cipher->position = offset + length;
}

bool SecureFileReadHelper::VerifyIntegrity()
{
    try
    {
        verified = verified || hashAll(*this) == container.digest;
    }
    catch (const std::exception&)
    {
        // Content that can't be read isn't intact.
    }
    return verified;
}

} // namespace securefilesystem::container

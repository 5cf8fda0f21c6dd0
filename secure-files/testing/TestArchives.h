// Creates keys, archives (which contain several files) and containers (which are encrypted files) for tests and
// benchmarks.
#pragma once

#include "ArchiveWriter.h"
#include "SecureArchive.h"

#include <sstream>
#include <vector>

namespace test
{

struct KeyPair
{
    explicit KeyPair(unsigned bits = 1024)
    {
        if (!securefilesystem::crypto::keys::MakeRSAKeyPairForContainer(privateKey, publicKey, bits))
            throw std::runtime_error("No key pair.");
    }

    std::string publicText() const { return securefilesystem::crypto::keys::EncodeKey(publicKey); }

    securefilesystem::Bytes privateKey;
    securefilesystem::Bytes publicKey;
};

/// The path and the content of each file, in the order in which they are written.
using ArchiveFiles = std::vector<std::pair<std::string, std::string>>;

inline std::string plainArchive(const ArchiveFiles& files)
{
    std::ostringstream output;
    auto writer = securefilesystem::archive::ArchiveWriter::MakeFromOutputStream(output, true);
    for (const auto& [path, content] : files)
        writer.AddFile(path, content);
    writer.Finish();
    return std::move(output).str();
}

inline std::string sealed(std::string_view content, const KeyPair& keys)
{
    std::ostringstream output;
    securefilesystem::container::SecureFileWriteHelper writer(output, keys.privateKey);
    writer.Write(content.data(), content.size());
    writer.Finish();
    return std::move(output).str();
}

inline std::string sealedArchive(const ArchiveFiles& files, const KeyPair& keys)
{
    return sealed(plainArchive(files), keys);
}

/// Returns the content of the "INDEX" file for a ".qvarc" archive. An "INDEX" file lists the files in such an archive,
/// and is stored in the ".qvmeta" archive beside it.
inline std::string indexRecords(const std::string& archivePath, const KeyPair& keys)
{
    const securefilesystem::SecureArchive archive(archivePath, keys.publicKey);
    return securefilesystem::archive::MakeIndexRecords(archive.GetArchiveIndex().second);
}

/// Returns random bytes. They are always the same for the same seed.
inline std::string randomBytes(std::size_t length, std::uint64_t seed = 0)
{
    std::string bytes(length, '\0');
    for (char *byte = bytes.data(), *end = byte + length; byte != end; ++byte)
    {
        seed = seed * 6364136223846793005u + 1442695040888963407u;
        *byte = static_cast<char>(seed >> 56);
    }
    return bytes;
}

/// A file in memory that counts how often it is read.
class MemorySource final : public securefilesystem::ByteSource
{
public:
    explicit MemorySource(std::string content) : bytes(std::move(content)) {}

    std::uint64_t GetSize() const override { return bytes.size(); }

    void ReadAt(std::uint64_t offset, void* buffer, std::size_t length) override
    {
        RequireRange(offset, length);
        bytes.copy(static_cast<char*>(buffer), length, offset);
        ++reads;
    }

    std::string bytes;
    int reads = 0;
};

} // namespace test

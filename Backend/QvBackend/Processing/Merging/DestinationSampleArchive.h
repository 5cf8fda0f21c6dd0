// Writes the samples of a new microphone position to a sample archive (".qvarc"), and a list of them to the metadata
// archive (".qvmeta").

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"

#include <filesystem>
#include <memory>

namespace securefilesystem
{
class ArchiveFile;
}

namespace Sampler::MicMerging
{

/// Writes a sample archive. The constructor creates a key pair for it. The private key isn't stored, because it is only
/// needed for writing. Not thread-safe. Throws an exception if an operation fails.
class DestinationSampleArchive
{
public:
    explicit DestinationSampleArchive(const std::filesystem::path& path);
    ~DestinationSampleArchive();

    void saveFile(const std::string& name, std::string_view bytes);

    /// Completes and closes the archive. Returns the public key, which is needed to read the archive.
    ArchiveKeys finish();

private:
    ArchiveKeys keys;
    std::unique_ptr<securefilesystem::ArchiveFile> file;
};

/// Adds the file "INDEX" to the metadata archive. It lists the samples, so that the player doesn't have to scan the
/// sample archive. Call this after DestinationSampleArchive::finish().
void writeQvarcIndexFile(const std::filesystem::path& sampleArchivePath, const ArchiveKeys& keys,
                         securefilesystem::ArchiveFile& metadata);

} // namespace Sampler::MicMerging

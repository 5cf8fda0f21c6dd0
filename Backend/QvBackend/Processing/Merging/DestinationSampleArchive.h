// Writes the samples of a new microphone position to an archive (".qvarc"), and the list of its contents to a file
// named "INDEX".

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

/// Creates a new key pair for the archive, and doesn't store the private key anywhere. Not thread-safe. Throws an
/// exception if an operation fails.
class DestinationSampleArchive
{
public:
    explicit DestinationSampleArchive(const std::filesystem::path& path);
    ~DestinationSampleArchive();

    void saveFile(const std::string& name, std::string_view bytes);

    /// Completes and closes the archive. Returns the key for reading it.
    ArchiveKeys finish();

private:
    ArchiveKeys keys;
    std::unique_ptr<securefilesystem::ArchiveFile> file;
};

/// Adds the file "INDEX" to the metadata archive. With this file, the player doesn't have to scan the sample archive.
/// Call finish() before this function.
void writeQvarcIndexFile(const std::filesystem::path& sampleArchivePath, const ArchiveKeys& keys,
                         securefilesystem::ArchiveFile& metadata);

} // namespace Sampler::MicMerging

// The ".qvarc" of a new microphone position, and the "INDEX" that describes it.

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

/// Sealed under a new key pair, whose private key is forgotten at once. One thread at a time. Throws every failure.
class DestinationSampleArchive
{
public:
    explicit DestinationSampleArchive(const std::filesystem::path& path);
    ~DestinationSampleArchive();

    void saveFile(const std::string& name, std::string_view bytes);

    /// Completes and closes the file.
    ArchiveKeys finish();

private:
    ArchiveKeys keys;
    std::unique_ptr<securefilesystem::ArchiveFile> file;
};

/// Stores "INDEX", which spares the player a scan of the finished sample archive.
void writeQvarcIndexFile(const std::filesystem::path& sampleArchivePath, const ArchiveKeys& keys,
                         securefilesystem::ArchiveFile& metadata);

} // namespace Sampler::MicMerging

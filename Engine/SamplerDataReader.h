// The engine's data reader: every sample and patch file reaches the engine through the secure file system, with the
// keys that `securefilesystem::rememberKey` was given.
#pragma once

#include "velmo.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>

namespace securefilesystem
{
struct OpenedFile;
}

namespace Sampler
{

/// Owns the table that the engine is given. The table's user data is the provider, so a provider never moves.
/// No function of the table throws.
class SamplerDataReaderProvider
{
public:
    SamplerDataReaderProvider();
    SamplerDataReaderProvider(const SamplerDataReaderProvider&) = delete;
    SamplerDataReaderProvider& operator=(const SamplerDataReaderProvider&) = delete;

    velmo_data_reader_functions* getFunctions() { return &functions; }

private:
    velmo_data_reader_functions functions;
};

/// One open file. One thread at a time, and never the audio thread: every operation may wait for the disk.
class SamplerDataReader
{
public:
    /// From full file path to the offset in the archive and the size, in bytes.
    using ArchiveIndex = std::map<std::string, std::pair<std::uint64_t, std::uint64_t>>;

    explicit SamplerDataReader(SamplerDataReaderProvider& provider);

    /// Closes the file that was open. False when there is no such file; throws a `std::runtime_error` when the archive
    /// on the path is missing, damaged or locked with another key.
    bool open(const std::string& path);
    void close() noexcept;

    /// The number of bytes delivered, fewer only at the end; -2 on a read error and without an open file.
    std::int64_t read(void* buffer, std::int64_t size) noexcept;

    /// False beyond the size and without an open file.
    bool seek(std::uint64_t position) noexcept;

    std::uint64_t getSize() const noexcept;
    std::uint64_t getPosition() const noexcept;

    /// The index of the archive that holds `path`, its keys spelled like `path`. Cached and never null; empty for a
    /// plain file and for an archive that can't be read. Any thread.
    static std::shared_ptr<const ArchiveIndex> getArchiveIndex(const std::string& path);

private:
    std::shared_ptr<securefilesystem::OpenedFile> file;
};

} // namespace Sampler

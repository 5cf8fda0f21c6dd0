// Reads files for the engine. It opens all samples and patches through the secure file system, with the keys that were
// passed to `securefilesystem::rememberKey`.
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

/// Owns the table of functions with which the engine reads files. The table has a pointer to this object, so the object
/// can't be moved. The functions in the table never throw.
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

/// Reads one file at a time. An object can be used by one thread at a time, but never by the audio thread, because
/// every function may wait for the disk.
class SamplerDataReader
{
public:
    /// The full path of each file, with its offset in the archive and its size in bytes.
    using ArchiveIndex = std::map<std::string, std::pair<std::uint64_t, std::uint64_t>>;

    explicit SamplerDataReader(SamplerDataReaderProvider& provider);

    /// Opens this file, and closes the previous one. Returns false if the file doesn't exist. Throws a
    /// `std::runtime_error` if the file is in an archive that is missing or damaged, or whose key is unknown.
    bool open(const std::string& path);
    void close() noexcept;

    /// Returns the number of bytes that were read. This is less than `size` only at the end of the file. Returns -2 if
    /// reading fails or no file is open.
    std::int64_t read(void* buffer, std::int64_t size) noexcept;

    /// Returns false if the position is beyond the end of the file, or if no file is open.
    bool seek(std::uint64_t position) noexcept;

    std::uint64_t getSize() const noexcept;
    std::uint64_t getPosition() const noexcept;

    /// Returns a list of all files in the archive that contains `path`. Their paths begin with the path of the archive,
    /// exactly as it is written in `path`. The list is cached and never null. It's empty if the file isn't in an
    /// archive, or if the archive can't be read. Can be called on any thread.
    static std::shared_ptr<const ArchiveIndex> getArchiveIndex(const std::string& path);

private:
    std::shared_ptr<securefilesystem::OpenedFile> file;
};

} // namespace Sampler

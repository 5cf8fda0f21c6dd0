/*
 * Runs each operation under the lock of its own file. Queries share the lock and can run side by
 * side, while seeking, reading and closing need it alone. Closing empties the reader but leaves
 * the handle valid, so other holders of the handle get an exception.
 */
#include "OpenedFile.h"

#include "SecureFileErrors.h"

#include <mutex>
#include <shared_mutex>

namespace securefilesystem
{
namespace
{

template <template <typename> typename Lock, typename Operation>
auto withReader(const FileHandle& file, Operation operation)
{
    if (file)
    {
        // Lock before looking at the reader, because another thread could close the file between
        // the test and the operation.
        const Lock<threading::SpinningMutex> lock(file->lock);
        if (file->reader)
            return operation(*file->reader);
    }
    throw FileAccessError("The file is not open.");
}

} // namespace

std::uint64_t FileOperations::GetSize(const FileHandle& file)
{
    return withReader<std::shared_lock>(file, [](const FileReader& reader) { return reader.GetSize(); });
}

std::uint64_t FileOperations::GetPosition(const FileHandle& file)
{
    return withReader<std::shared_lock>(file, [](const FileReader& reader) { return reader.GetPosition(); });
}

bool FileOperations::Seek(const FileHandle& file, std::uint64_t position)
{
    return withReader<std::unique_lock>(file, [&](FileReader& reader) { return reader.Seek(position); });
}

std::size_t FileOperations::Read(const FileHandle& file, void* buffer, std::size_t length)
{
    return withReader<std::unique_lock>(file, [&](FileReader& reader) { return reader.Read(buffer, length); });
}

void FileOperations::CloseFile(const FileHandle& file) noexcept
{
    if (!file)
        return;
    // Waits for running operations, so the reader isn't destroyed while it is in use. Closing a
    // second time changes nothing.
    const std::scoped_lock lock(file->lock);
    file->reader.reset();
}

} // namespace securefilesystem

#include "Backend/Utilities/Flushing.h"

#include "Backend/Utilities/FileDescriptor.h"

#include <cerrno>
#include <system_error>

#include <fcntl.h>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;

/// Takes a hard disk some tenths of a second.
constexpr std::uintmax_t partSize = 32 * 1024 * 1024;

void require(bool isFlushed, const fs::path& path)
{
    if (!isFlushed)
        throw std::system_error(errno, std::generic_category(), "Cannot write " + path.string());
}

void flushFile(const fs::path& path, const std::function<bool()>& shouldStop)
{
    FileDescriptor file(path, O_RDONLY);
    require(file.isOpen(), path);
    for (std::uintmax_t offset = 0, size = fs::file_size(path); offset < size; offset += partSize)
    {
        if (shouldStop())
            return;
        require(file.flushPart(offset, partSize), path);
    }
    require(file.flush(), path);
}

} // namespace

void flushNames(const fs::path& folder)
{
    FileDescriptor names(folder.empty() ? "." : folder, O_RDONLY | O_DIRECTORY);
    // One that may be written but not read can't be flushed.
    require(names.isOpen() ? names.flush() : errno == EACCES, folder);
}

void flushTree(const fs::path& path, const std::function<bool()>& shouldStop)
{
    const auto type = fs::symlink_status(path).type();
    if (type == fs::file_type::regular)
        flushFile(path, shouldStop);
    if (type != fs::file_type::directory)
        return;
    for (const auto& entry : fs::directory_iterator(path))
        flushTree(entry.path(), shouldStop);
    flushNames(path);
}

} // namespace Sampler

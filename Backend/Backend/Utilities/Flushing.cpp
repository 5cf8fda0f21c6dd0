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

void require(bool isFlushed, const fs::path& path)
{
    if (!isFlushed)
        throw std::system_error(errno, std::generic_category(), "Cannot write " + path.string());
}

} // namespace

void flushFolderEntries(const fs::path& folder)
{
    FileDescriptor names(folder.empty() ? "." : folder, O_RDONLY | O_DIRECTORY);
    // EACCES means that the user isn't allowed to read the folder, so it can't be flushed. This doesn't count as an
    // error, because the user may still be allowed to write files there.
    require(names.isOpen() ? names.flush() : errno == EACCES, folder);
}

void flushTree(const fs::path& path, const std::function<bool()>& shouldStop)
{
    const auto type = fs::symlink_status(path).type();
    if (type == fs::file_type::regular)
    {
        FileDescriptor file(path, O_RDONLY);
        require(file.isOpen() && file.flush(shouldStop), path);
    }
    if (type != fs::file_type::directory)
        return;
    for (const auto& entry : fs::directory_iterator(path))
        flushTree(entry.path(), shouldStop);
    flushFolderEntries(path);
}

} // namespace Sampler

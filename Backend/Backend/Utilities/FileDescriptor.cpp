#include "Backend/Utilities/FileDescriptor.h"

#include <cerrno>
#include <system_error>
#include <tuple>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Sampler
{

FileDescriptor::FileDescriptor(const std::string& path, int flags, unsigned permissions)
    : descriptor(::open(path.c_str(), flags | O_CLOEXEC, permissions))
{
}

FileDescriptor::~FileDescriptor()
{
    if (isOpen())
        ::close(descriptor);
}

void FileDescriptor::setAccess(unsigned owner, unsigned group, unsigned permissions)
{
    constexpr auto sameOwner = static_cast<uid_t>(-1);
    if (::fchown(descriptor, owner, group) != 0)
        std::ignore = ::fchown(descriptor, sameOwner, group);
    ::fchmod(descriptor, permissions);
}

bool FileDescriptor::write(std::string_view text)
{
    while (!text.empty())
    {
        const auto written = ::write(descriptor, text.data(), text.size());
        if (written > 0)
            text.remove_prefix(static_cast<std::size_t>(written));
        else if (written == 0 || errno != EINTR)
            return false;
    }
    return true;
}

bool FileDescriptor::flush()
{
    // EINVAL: a file system that has no way to flush.
    return ::fsync(descriptor) == 0 || errno == EINVAL;
}

bool FileDescriptor::flushPart(std::uint64_t offset, std::uint64_t size)
{
    constexpr auto writeAndWait = SYNC_FILE_RANGE_WAIT_BEFORE | SYNC_FILE_RANGE_WRITE | SYNC_FILE_RANGE_WAIT_AFTER;
    return ::sync_file_range(descriptor, static_cast<off_t>(offset), static_cast<off_t>(size), writeAndWait) == 0 ||
           errno == EINVAL || errno == ENOSYS || errno == ESPIPE;
}

bool FileDescriptor::tryLock()
{
    struct flock wholeFile = {};
    wholeFile.l_type = F_WRLCK;
    wholeFile.l_whence = SEEK_SET;

    if (::fcntl(descriptor, F_OFD_SETLK, &wholeFile) == 0)
        return true;
    if (errno == EAGAIN || errno == EACCES)
        return false;
    throw std::system_error(errno, std::generic_category(), "Cannot lock the file");
}

bool isReadable(const std::string& path)
{
    return ::access(path.c_str(), R_OK) == 0;
}

} // namespace Sampler

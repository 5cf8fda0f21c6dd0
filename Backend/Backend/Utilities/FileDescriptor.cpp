#include "Backend/Utilities/FileDescriptor.h"

#include <cerrno>
#include <system_error>
#include <tuple>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Sampler
{

namespace
{

/// Describes a lock for fcntl(). If `length` is 0, the lock extends from `position` to the end of the file.
struct flock describeLock(short type, std::int64_t position = 0, std::int64_t length = 0)
{
    struct flock lock = {};
    lock.l_type = type;
    lock.l_whence = SEEK_SET;
    lock.l_start = position;
    lock.l_len = length;
    return lock;
}

} // namespace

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

bool FileDescriptor::seek(std::uint64_t position)
{
    return ::lseek(descriptor, static_cast<off_t>(position), SEEK_SET) >= 0;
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
    // EINVAL means that the file system can't flush. This doesn't count as an error.
    return ::fsync(descriptor) == 0 || errno == EINVAL;
}

bool FileDescriptor::flush(const std::function<bool()>& shouldStop)
{
    // A hard disk writes this amount in less than a second, so `shouldStop` is called often enough.
    constexpr off_t partSize = 32 * 1024 * 1024;
    constexpr auto writeAndWait = SYNC_FILE_RANGE_WAIT_BEFORE | SYNC_FILE_RANGE_WRITE | SYNC_FILE_RANGE_WAIT_AFTER;
    const auto isUnsupported = [] { return errno == EINVAL || errno == ENOSYS || errno == ESPIPE; };

    struct stat file = {};
    ::fstat(descriptor, &file);
    for (off_t offset = 0; offset < file.st_size && !shouldStop(); offset += partSize)
        if (::sync_file_range(descriptor, offset, partSize, writeAndWait) != 0 && !isUnsupported())
            return false;
    // The loop above doesn't write the file's size to the disk, so a normal flush is still necessary.
    return shouldStop() || flush();
}

bool FileDescriptor::tryLock()
{
    auto wholeFile = describeLock(F_WRLCK);
    if (::fcntl(descriptor, F_OFD_SETLK, &wholeFile) == 0)
        return true;
    if (errno == EAGAIN || errno == EACCES)
        return false;
    throw std::system_error(errno, std::generic_category(), "Cannot lock the file");
}

bool FileDescriptor::lockByte(std::int64_t position, short type)
{
    // The lock that makes fcntl() fail may be released before isByteLocked() searches for it. So try several times.
    for (int attempt = 0; attempt < 3; ++attempt)
    {
        auto byte = describeLock(type, position, 1);
        if (::fcntl(descriptor, F_OFD_SETLK, &byte) == 0)
            return true;
        if (isByteLocked(position))
            return false;
    }
    // fcntl() fails although nobody else has locked this byte. Either the file system doesn't support locks, or the
    // file was opened for reading, which doesn't allow an exclusive lock. Continue without a lock.
    return true;
}

bool FileDescriptor::isByteLocked(std::int64_t position) const
{
    auto byte = describeLock(F_WRLCK, position, 1);
    return ::fcntl(descriptor, F_OFD_GETLK, &byte) == 0 && byte.l_type != F_UNLCK;
}

bool isReadable(const std::string& path)
{
    return ::access(path.c_str(), R_OK) == 0;
}

bool isDiskLost(int reason)
{
    return reason == EIO || reason == EROFS || reason == ENODEV || reason == ENXIO;
}

} // namespace Sampler

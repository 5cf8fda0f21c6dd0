// An open file with functions that the standard streams don't have: permissions, flushing to disk, and locks.

#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace Sampler
{

/// The destructor closes the file. Child processes don't inherit the open file.
class FileDescriptor
{
public:
    /// `flags` and `permissions` are those of the POSIX function open(). To find out whether it has succeeded, call
    /// isOpen().
    FileDescriptor(const std::string& path, int flags, unsigned permissions = 0666);
    ~FileDescriptor();

    FileDescriptor(const FileDescriptor&) = delete;
    FileDescriptor& operator=(const FileDescriptor&) = delete;

    bool isOpen() const { return descriptor >= 0; }

    /// Changes the owner, the group and the permissions as far as the system allows it. Only root may change the owner,
    /// and other users may only set a group to which they belong.
    void setAccess(unsigned owner, unsigned group, unsigned permissions);

    /// Sets the position for the next write(). Returns false if the file system doesn't allow files that are this
    /// large.
    [[nodiscard]] bool seek(std::uint64_t position);
    /// Returns true if the whole text was written. If write() or flush() fails, the reason is in `errno`.
    [[nodiscard]] bool write(std::string_view text);
    /// Returns true if everything that was written has reached the disk.
    [[nodiscard]] bool flush();
    /// Flushes a large file in several parts, and calls `shouldStop` before each part. If `shouldStop` returns true,
    /// the function returns true without flushing the rest.
    [[nodiscard]] bool flush(const std::function<bool()>& shouldStop);

    /// Tries to lock the whole file exclusively, without waiting. Returns false if somebody else has locked it. Throws
    /// `std::system_error` on any other failure.
    ///
    /// The lock belongs to this object and ends with it. It isn't lost if another part of this process opens and closes
    /// the same file, as it would be with a traditional POSIX lock.
    [[nodiscard]] bool tryLock();

    /// Locks or unlocks a single byte, which may be beyond the end of the file. `type` can be `F_RDLCK` (a shared
    /// lock), `F_WRLCK` (an exclusive lock) or `F_UNLCK`. Returns false only if somebody else's lock is in the way.
    /// Returns true even if the file system doesn't support locks.
    bool lockByte(std::int64_t position, short type);
    /// Returns true if somebody else has a lock on this byte, whether it is shared or exclusive.
    bool isByteLocked(std::int64_t position) const;

private:
    int descriptor;
};

bool isReadable(const std::string& path);

/// Returns true if this value of `errno` means that the disk is no longer available, for example because it was
/// unplugged. Returns false if the disk is full.
bool isDiskLost(int reason);

} // namespace Sampler

// An open POSIX file, for what the standard streams cannot do: permissions, flushing to disk, locks.

#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace Sampler
{

/// Owns the descriptor and closes it. Child processes do not inherit it.
class FileDescriptor
{
public:
    /// Flags and permissions are those of `open`; see `isOpen` for the outcome.
    FileDescriptor(const std::string& path, int flags, unsigned permissions = 0666);
    ~FileDescriptor();

    FileDescriptor(const FileDescriptor&) = delete;
    FileDescriptor& operator=(const FileDescriptor&) = delete;

    bool isOpen() const { return descriptor >= 0; }

    /// As far as the process may: only root gives a file to another owner, and a group takes its members' files.
    void setAccess(unsigned owner, unsigned group, unsigned permissions);

    /// False behind the end that the file system sets to a file.
    [[nodiscard]] bool seek(std::uint64_t position);
    /// True when all of the text was taken. This and `flush` leave the reason of a failure in `errno`.
    [[nodiscard]] bool write(std::string_view text);
    /// True when all that was written has reached the disk.
    [[nodiscard]] bool flush();
    /// The same for a large file, in parts. Between them it asks whether to stop, and then says true too.
    [[nodiscard]] bool flush(const std::function<bool()>& shouldStop);

    /// Asks, without waiting, for an exclusive record lock over the whole file. False when somebody else holds one;
    /// throws `std::system_error` on any other failure. The lock is this descriptor's own, and ends with it: whoever
    /// else opens and closes the file, in this process too, leaves it alone.
    [[nodiscard]] bool tryLock();

    /// The same for one byte, which needn't be in the file: shared (`F_RDLCK`), alone (`F_WRLCK`) or no longer
    /// (`F_UNLCK`). False only while somebody else's lock is in the way: a file system without locks locks nothing.
    bool lockByte(std::int64_t position, short type);
    /// Whether somebody else has a lock on it, of any type.
    bool isByteLocked(std::int64_t position) const;

private:
    int descriptor;
};

/// Whether this process may read the path.
bool isReadable(const std::string& path);

/// Whether that is the reason, from `errno`, of a disk that has gone. A full one gives another.
bool isDiskLost(int reason);

} // namespace Sampler

#include "FileSources.h"

#include "Drive.h"
#include "Drives.h"
#include "SecureFileErrors.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <map>
#include <mutex>
#include <optional>
#include <system_error>

namespace securefilesystem
{
namespace
{

std::string lastSystemError()
{
    return std::generic_category().message(errno);
}

/// Closes the file in the destructor. This accesses the drive, so it can take a long time.
class Descriptor
{
public:
    explicit Descriptor(int openDescriptor) : value(openDescriptor) {}
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;
    ~Descriptor() { ::close(value); }

    operator int() const { return value; }

private:
    const int value;
};

using SharedDescriptor = std::shared_ptr<const Descriptor>;

std::optional<FileIdentity> identify(const struct stat& status)
{
    if (!S_ISREG(status.st_mode))
        return std::nullopt;
    return FileIdentity{status.st_dev, status.st_ino, static_cast<std::uint64_t>(status.st_size), status.st_mtim.tv_sec,
                        status.st_mtim.tv_nsec};
}

SharedDescriptor open(const std::string& path)
{
    // If there is a pipe at this path, O_NONBLOCK prevents it from blocking the thread forever. For regular files, the
    // flag has no effect.
    const int descriptor = ::open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    if (descriptor < 0)
        throw FileNotFoundError("Can't open " + path + ": " + lastSystemError() + ".");
    return std::make_shared<const Descriptor>(descriptor);
}

void read(int descriptor, std::uint64_t offset, char* buffer, std::size_t length)
{
    for (std::size_t done = 0; done < length;)
    {
        const auto count = ::pread(descriptor, buffer + done, length - done, static_cast<off_t>(offset + done));
        if (count > 0)
            done += static_cast<std::size_t>(count);
        else if (count == 0)
            throw FileAccessError("The file has become shorter since it was opened.");
        else if (errno != EINTR)
            throw FileAccessError("The file can't be read: " + lastSystemError() + ".");
    }
}

/// Always use this function to access a drive that may not respond. If the drive blocks the call, this throws an
/// exception, and the call continues in the background. So `call` must own everything that it uses.
template <typename Call>
auto callDrive(Sampler::Drive* drive, const std::string& path, Call call) -> decltype(call())
{
    if (drive == nullptr)
        return call();
    const auto result = std::make_shared<decltype(call())>();
    if (!drive->run([result, call] { *result = call(); }, [&] { return Sampler::isDriveThere(path); }))
        throw FileAccessError("Can't read " + path + ": the drive isn't responding.");
    return std::move(*result);
}

} // namespace

/// An open file. Several threads can read from it without a lock, because each read has its own offset.
class OpenStream
{
public:
    /// Accesses the drive, so this has to be called through callDrive().
    OpenStream(std::string filePath, Sampler::Drive* fileDrive)
        : path(std::move(filePath)), drive(fileDrive), descriptor(open(path))
    {
        struct stat status;
        const auto known = ::fstat(*descriptor, &status) == 0 ? identify(status) : std::nullopt;
        if (!known)
            throw FileNotFoundError("Can't open " + path + ": it is not a file.");
        identity = *known;
    }

    OpenStream(const OpenStream&) = delete;
    OpenStream& operator=(const OpenStream&) = delete;
    ~OpenStream()
    {
        if (drive != nullptr)
            drive->runLater([last = std::move(descriptor)] {});
    }

    const FileIdentity& GetIdentity() const { return identity; }

    void ReadAt(std::uint64_t offset, char* buffer, std::size_t length) const
    {
        if (drive == nullptr)
            return read(*descriptor, offset, buffer, length);

        const auto readBytes = [file = descriptor, offset, length]
        {
            std::unique_ptr<char[]> bytes(new char[length]);
            read(*file, offset, bytes.get(), length);
            return bytes;
        };
        std::copy_n(callDrive(drive, path, readBytes).get(), length, buffer);
    }

private:
    const std::string path;
    Sampler::Drive* const drive;
    SharedDescriptor descriptor;
    FileIdentity identity;
};

namespace
{

class StreamPool
{
public:
    static StreamPool& getInstance()
    {
        // Never destroyed, because a host may end the process while streaming threads are still opening files.
        static auto& instance = *new StreamPool;
        return instance;
    }

    /// Accesses the drive, so this has to be called through callDrive().
    std::shared_ptr<const OpenStream> acquire(const std::string& path, Sampler::Drive* drive)
    {
        struct stat status;
        if (const auto identity = ::stat(path.c_str(), &status) == 0 ? identify(status) : std::nullopt)
            if (auto stream = find(*identity))
                return stream;

        // Use the identity of the opened file, because the path may lead to another file by now.
        auto stream = std::make_shared<const OpenStream>(path, drive);
        const std::scoped_lock lock(mutex);
        std::erase_if(streams, [](const auto& entry) { return entry.second.expired(); });
        streams[stream->GetIdentity()] = stream;
        return stream;
    }

private:
    std::shared_ptr<const OpenStream> find(const FileIdentity& identity)
    {
        const std::scoped_lock lock(mutex);
        const auto found = streams.find(identity);
        return found == streams.end() ? nullptr : found->second.lock();
    }

    std::mutex mutex;
    std::map<FileIdentity, std::weak_ptr<const OpenStream>> streams;
};

std::shared_ptr<const OpenStream> openStream(const std::string& path, bool isShared)
{
    auto* const drive = Sampler::findDrive(path);
    if (isShared)
        return callDrive(drive, path, [=] { return StreamPool::getInstance().acquire(path, drive); });
    return callDrive(drive, path, [=] { return std::make_shared<const OpenStream>(path, drive); });
}

} // namespace

FileSource::FileSource(std::shared_ptr<const OpenStream> openStream) : stream(std::move(openStream)) {}

std::uint64_t FileSource::GetSize() const
{
    return stream->GetIdentity().size;
}

void FileSource::ReadAt(std::uint64_t offset, void* buffer, std::size_t length)
{
    RequireRange(offset, length);
    stream->ReadAt(offset, static_cast<char*>(buffer), length);
}

const FileIdentity& FileSource::GetIdentity() const
{
    return stream->GetIdentity();
}

PooledFileReader::PooledFileReader(const std::string& path, const std::string&) : FileSource(openStream(path, true)) {}

} // namespace securefilesystem

Sampler::QvMFStreamFileReader::QvMFStreamFileReader(const std::string& path, const std::string&)
    : FileSource(securefilesystem::openStream(path, false))
{
}

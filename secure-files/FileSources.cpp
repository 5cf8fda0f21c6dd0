#include "FileSources.h"

#include "SecureFileErrors.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <map>
#include <mutex>
#include <system_error>

namespace securefilesystem
{
namespace
{

FileIdentity identify(const struct stat& status)
{
    return {status.st_dev, status.st_ino, static_cast<std::uint64_t>(status.st_size), status.st_mtim.tv_sec,
            status.st_mtim.tv_nsec};
}

std::string lastSystemError()
{
    return std::generic_category().message(errno);
}

} // namespace

/// A file descriptor. All reads are positional, so any number of threads share one without a lock.
class OpenStream
{
public:
    // O_NONBLOCK means nothing to a regular file, but keeps a pipe at the path from holding the thread for ever.
    explicit OpenStream(const std::string& path) : descriptor(::open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK))
    {
        if (descriptor < 0)
            throw FileNotFoundError("Can't open " + path + ": " + lastSystemError() + ".");

        struct stat status;
        if (::fstat(descriptor, &status) != 0 || !S_ISREG(status.st_mode))
        {
            ::close(descriptor);
            throw FileNotFoundError("Can't open " + path + ": it is not a file.");
        }
        identity = identify(status);
    }

    OpenStream(const OpenStream&) = delete;
    OpenStream& operator=(const OpenStream&) = delete;
    ~OpenStream() { ::close(descriptor); }

    const FileIdentity& GetIdentity() const { return identity; }

    void ReadAt(std::uint64_t offset, char* buffer, std::size_t length) const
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

private:
    int descriptor;
    FileIdentity identity;
};

namespace
{

class StreamPool
{
public:
    static StreamPool& getInstance()
    {
        // Never destroyed: a host may end the process while streaming threads still open files.
        static auto& instance = *new StreamPool;
        return instance;
    }

    std::shared_ptr<const OpenStream> acquire(const std::string& path)
    {
        struct stat status;
        if (::stat(path.c_str(), &status) == 0)
            if (auto stream = find(identify(status)))
                return stream;

        // Filed under its own identity: the path may lead to another file by now.
        auto stream = std::make_shared<const OpenStream>(path);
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

PooledFileReader::PooledFileReader(const std::string& path, const std::string&)
    : FileSource(StreamPool::getInstance().acquire(path))
{
}

} // namespace securefilesystem

Sampler::QvMFStreamFileReader::QvMFStreamFileReader(const std::string& path, const std::string&)
    : FileSource(std::make_shared<const securefilesystem::OpenStream>(path))
{
}

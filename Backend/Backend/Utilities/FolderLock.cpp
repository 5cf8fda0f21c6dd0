#include "Backend/Utilities/FolderLock.h"

#include <cerrno>
#include <chrono>
#include <thread>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace Sampler
{

FolderLock::FolderLock(const std::string& folder)
    : descriptor(::open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC))
{
    using namespace std::chrono_literals;
    const auto deadline = std::chrono::steady_clock::now() + 10s;
    while (::flock(descriptor, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK &&
           std::chrono::steady_clock::now() < deadline)
        std::this_thread::sleep_for(1ms);
}

FolderLock::~FolderLock()
{
    if (descriptor < 0)
        return;
    // Unlock explicitly. If the host has created a child process in the meantime, the child has a copy of the
    // descriptor, and close() alone wouldn't release the lock.
    ::flock(descriptor, LOCK_UN);
    ::close(descriptor);
}

} // namespace Sampler

// Writes the process's documents on threads of its own, one after the other: flushing takes a busy disk seconds, and
// the window must not stand still for that.

#pragma once

#include <functional>
#include <future>
#include <string>

namespace Sampler
{

/// Every instance of the player holds one. The last to end waits for the disk, so whoever closes the window or the host
/// right after a save loses nothing.
class DiskWriter
{
public:
    using Work = std::function<void()>;

    DiskWriter();
    ~DiskWriter();
    DiskWriter(const DiskWriter&) = delete;
    DiskWriter& operator=(const DiskWriter&) = delete;

    // Any thread.

    /// Runs the work after all that was added before. What it throws is kept for those who `get` the answer. Work that
    /// has to wait makes way for the next of its file, if that follows directly. While no instance lives, the caller
    /// does the work himself, at once.
    static std::shared_future<void> add(const std::string& file, Work work);
    /// The same for a project. It may lie on any drive, and so holds up only other projects.
    static std::shared_future<void> addProject(const std::string& file, Work work);

    /// Waits for all that was added until now, or for what was added for one file, and answers whether none of it has
    /// failed. Not for the work itself.
    static bool finish();
    static bool finish(const std::string& file);
};

} // namespace Sampler

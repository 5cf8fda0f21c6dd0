// Saves documents on separate threads. If the message thread saved them, the window could freeze for seconds while the
// disk is busy.

#pragma once

#include <functional>
#include <future>
#include <string>

namespace Sampler
{

/// Every instance of the player has a DiskWriter. The destructor of the last one waits until all documents are saved.
/// So nothing is lost if the user saves and then closes the host at once.
class DiskWriter
{
public:
    using Work = std::function<void()>;

    DiskWriter();
    ~DiskWriter();
    DiskWriter(const DiskWriter&) = delete;
    DiskWriter& operator=(const DiskWriter&) = delete;

    // The functions below are thread-safe.

    /// Adds work that saves this file. It runs after all work that was added before. If the last work in the queue is
    /// for the same file and hasn't begun yet, the new work replaces it. If no DiskWriter exists, the work runs at once
    /// on the calling thread.
    ///
    /// If the work throws an exception, the returned future throws it too.
    static std::shared_future<void> add(const std::string& file, Work work);
    /// Does the same for a project. Projects have their own queue, because they may be on a slow drive and must not
    /// delay other documents.
    static std::shared_future<void> addProject(const std::string& file, Work work);

    /// Waits until all work that was added before this call has finished. If you pass a file, only waits for the work
    /// that saves this file. Returns false if any of this work has failed. Work must not call this function, because it
    /// would wait for itself.
    static bool finish();
    static bool finish(const std::string& file);
};

} // namespace Sampler

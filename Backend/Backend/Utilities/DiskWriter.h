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

    /// Adds a job that saves this file. Jobs run in the order in which they were added. If the last job in the queue is
    /// for the same file and hasn't begun yet, the new job replaces it. If no DiskWriter exists, the job runs at once
    /// on the calling thread.
    ///
    /// If the job throws an exception, the returned future throws it too.
    static std::shared_future<void> add(const std::string& file, Work work);
    /// Does the same for a project. Projects have their own queue, because they may be on a slow drive and must not
    /// delay other documents.
    static std::shared_future<void> addProject(const std::string& file, Work work);

    /// Waits until all jobs that were added before this call have finished. If you pass a file, only waits for the jobs
    /// that save this file. Returns false if any of these jobs has failed. A job must not call this function, because
    /// it would wait for itself.
    static bool finish();
    static bool finish(const std::string& file);
};

} // namespace Sampler

// Works through numbered jobs on all cores, and brings each one's result back to the thread that asked.

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <thread>

namespace Sampler::MicMerging
{

class ServicePool
{
public:
    /// Runs on the calling thread, so it needs no lock. May be empty.
    using Result = std::function<void()>;
    /// Runs on a pool thread. Once `cancelled` is set its result is dropped, so it may give up.
    using Task = std::function<Result(std::size_t job, const std::atomic<bool>& cancelled)>;

    /// False when `progress` stopped it, which is asked before each result and also while none comes. The first
    /// exception of a task, a result or `progress` skips the rest and is passed on. However it ends, the threads have
    /// ended before. At most two jobs for each thread are begun and not yet handled, so results can't pile up.
    static bool run(std::size_t jobCount, const Task& task, const ProgressCallback& progress = {},
                    unsigned threadCount = std::thread::hardware_concurrency());

private:
    ServicePool(std::size_t jobs, const Task& jobTask, unsigned threads);
    ~ServicePool();

    bool handleResults(const ProgressCallback& progress);
    /// Nothing when none has come for a while.
    std::optional<Result> awaitResult();

    void work();
    /// Nothing when the thread is to end.
    std::optional<std::size_t> awaitJob();

    const std::size_t jobCount;
    const Task& task;
    const unsigned threadCount;

    std::mutex mutex;
    std::condition_variable mayBegin, hasResult;
    std::size_t begun = 0, handled = 0;
    std::deque<Result> results;
    std::exception_ptr failure;
    std::atomic<bool> cancelled{false};
    /// Last, so that the threads are joined before anything that they use goes.
    std::vector<std::jthread> pool;
};

} // namespace Sampler::MicMerging

// Executes jobs on all cores, and passes the results to the thread that has started the jobs.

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
    /// Handles the result of a job, for example by storing it. Called on the thread that has called run(), so it
    /// doesn't need a lock. May be empty.
    using Result = std::function<void()>;
    /// Runs on a thread of the pool. If `cancelled` is set, the result won't be used, so the task can return early.
    using Task = std::function<Result(std::size_t job, const std::atomic<bool>& cancelled)>;

    /// Runs all jobs, and returns when all threads have ended. If `progress` returns true, the remaining jobs are
    /// skipped, and this function returns false. `progress` is called before each result, and also regularly while
    /// there are no results.
    ///
    /// If a task, a result or `progress` throws an exception, the remaining jobs are skipped, and the exception is
    /// passed on.
    ///
    /// If results are produced faster than the calling thread can handle them, the threads wait. So the results don't
    /// fill the memory.
    static bool run(std::size_t jobCount, const Task& task, const ProgressCallback& progress = {},
                    unsigned threadCount = std::thread::hardware_concurrency());

private:
    ServicePool(std::size_t jobs, const Task& jobTask, unsigned threads);
    ~ServicePool();

    bool handleResults(const ProgressCallback& progress);
    /// Waits for the next result. Returns std::nullopt if there is still none after a short time.
    std::optional<Result> awaitResult();

    void work();
    /// Waits for the next job. Returns std::nullopt if the thread should end.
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
    /// This must be the last member. Its destructor waits for the threads, which use the other members.
    std::vector<std::jthread> pool;
};

} // namespace Sampler::MicMerging

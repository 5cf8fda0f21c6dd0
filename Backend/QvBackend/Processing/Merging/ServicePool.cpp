/*
 * Worker threads take job numbers from a shared counter and queue their results, and the calling
 * thread executes these one after another. One mutex guards the counters, the queue and the stored
 * exception. A handled result makes room for a new job. However run() ends, the destructor cancels
 * the workers and then joins them.
 */
#include "QvBackend/Processing/Merging/ServicePool.h"

#include "Backend/Model/AsyncTriggering.h"

#include "MemoryManager.h"

#include <sys/resource.h>
#include <unistd.h>

namespace Sampler::MicMerging
{
namespace
{

constexpr std::size_t jobsInFlightPerThread = 2;
constexpr std::chrono::milliseconds stopPollingInterval(50);
/// The threads use all cores. They have a low priority, so that the window still responds.
constexpr int niceness = 10;

} // namespace

bool ServicePool::run(std::size_t jobCount, const Task& task, const ProgressCallback& progress, unsigned threadCount)
{
    ServicePool service(jobCount, task, std::max(threadCount, 1u));
    while (service.pool.size() < service.threadCount)
        service.pool.emplace_back(&ServicePool::work, &service);
    return service.handleResults(progress);
}

ServicePool::ServicePool(std::size_t jobs, const Task& jobTask, unsigned threads)
    : jobCount(jobs), task(jobTask), threadCount(threads)
{
}

ServicePool::~ServicePool()
{
    // Without the lock, a worker could miss the notification between its check of `cancelled` and
    // its wait. The lock ends with this body, before `pool` joins the threads, which need the
    // mutex to finish.
    const std::scoped_lock lock(mutex);
    cancelled = true;
    mayBegin.notify_all();
}

bool ServicePool::handleResults(const ProgressCallback& progress)
{
    while (handled < jobCount)
    {
        const auto result = awaitResult();
        // The progress includes the result that is about to be handled: with 9 of 40 handled, a
        // new result reports 0.25.
        const auto done = handled + (result ? 1 : 0);
        if (progress && progress(static_cast<double>(done) / static_cast<double>(jobCount)))
            return false;
        if (result && *result)
            (*result)();

        // `handled` grows after the result has run, so a result in progress still counts against
        // the limit in awaitJob().
        const std::scoped_lock lock(mutex);
        handled = done;
        mayBegin.notify_one();
    }
    return true;
}

std::optional<ServicePool::Result> ServicePool::awaitResult()
{
    std::unique_lock lock(mutex);
    hasResult.wait_for(lock, stopPollingInterval, [this] { return failure || !results.empty(); });
    if (failure)
        std::rethrow_exception(failure);
    if (results.empty())
        return std::nullopt;

    auto result = std::move(results.front());
    results.pop_front();
    return result;
}

void ServicePool::work()
{
    const ScopedAsyncTriggering asynchronous;
    MemoryManager::setIsDFDThread(true);
    setpriority(PRIO_PROCESS, static_cast<id_t>(gettid()), niceness);
    try
    {
        while (const auto job = awaitJob())
        {
            auto result = task(*job, cancelled);
            const std::scoped_lock lock(mutex);
            results.push_back(std::move(result));
            hasResult.notify_one();
        }
    }
    catch (...)
    {
        const std::scoped_lock lock(mutex);
        // The first exception is stored unless the run was already cancelled. In that case the
        // caller is leaving and won't look at it.
        if (!cancelled.exchange(true))
            failure = std::current_exception();
        hasResult.notify_one();
    }
}

std::optional<std::size_t> ServicePool::awaitJob()
{
    std::unique_lock lock(mutex);
    // With 3 threads, at most 6 jobs can be begun but not yet handled.
    mayBegin.wait(lock, [this] { return cancelled || begun < handled + jobsInFlightPerThread * threadCount; });
    return cancelled || begun == jobCount ? std::nullopt : std::optional(begun++);
}

} // namespace Sampler::MicMerging

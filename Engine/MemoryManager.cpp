#include "MemoryManager.h"

#include "Futures.h"

#include <algorithm>
#include <cstdlib>
#include <future>
#include <mutex>
#include <new>
#include <utility>
#include <vector>

namespace Sampler
{
namespace
{

thread_local bool dfdThread = false;

/// When a MemoryManager is destroyed, these threads free its remaining blocks. The process waits for the threads before
/// it ends.
class ReleaseThreads
{
public:
    static ReleaseThreads& getInstance()
    {
        static ReleaseThreads instance;
        return instance;
    }

    /// If no thread can be started, does the work on the calling thread.
    template <typename Work>
    void run(const Work& work)
    {
        const std::lock_guard lock(mutex);
        std::erase_if(threads, [](const auto& thread) { return threading::isReady(thread); });
        try
        {
            threads.reserve(threads.size() + 1);
            threads.push_back(std::async(std::launch::async, work));
        }
        catch (const std::exception&)
        {
            work();
        }
    }

private:
    std::mutex mutex;
    std::vector<std::future<void>> threads;
};

void* mallocWrapper(std::uint64_t size, void* manager) noexcept
{
    return static_cast<MemoryManager*>(manager)->malloc(size);
}

void freeWrapper(void* block, void* manager) noexcept
{
    static_cast<MemoryManager*>(manager)->free(block);
}

void* reallocWrapper(void* block, std::uint64_t size, void* manager) noexcept
{
    return static_cast<MemoryManager*>(manager)->realloc(block, size);
}

} // namespace

MemoryManager::MemoryManager() : memoryFunctions{mallocWrapper, freeWrapper, reallocWrapper, this}
{
    // Make sure that the ReleaseThreads object exists before the first MemoryManager. It is then destroyed after the
    // last MemoryManager, whose destructor still needs it.
    ReleaseThreads::getInstance();
}

MemoryManager::~MemoryManager()
{
    if (PendingFree* const rest = pendingFrees.load(std::memory_order_acquire))
        ReleaseThreads::getInstance().run([rest] { releaseAll(rest); });
}

void* MemoryManager::malloc(std::uint64_t size)
{
    return std::malloc(std::max<std::uint64_t>(size, sizeof(PendingFree)));
}

void* MemoryManager::realloc(void* block, std::uint64_t size)
{
    return std::realloc(block, std::max<std::uint64_t>(size, sizeof(PendingFree)));
}

void MemoryManager::free(void* block)
{
    if (block == nullptr)
        return;
    if (dfdThread)
        return std::free(block);

    auto* const link = new (block) PendingFree{pendingFrees.load(std::memory_order_relaxed)};
    while (!pendingFrees.compare_exchange_weak(link->next, link, std::memory_order_release))
    {
    }
}

bool MemoryManager::deallocate()
{
    PendingFree* const newest = pendingFrees.exchange(nullptr, std::memory_order_acquire);
    const bool hadAny = newest != nullptr;
    releaseAll(newest);
    return hadAny;
}

void MemoryManager::setIsDFDThread(bool isDiskThread)
{
    dfdThread = isDiskThread;
}

void MemoryManager::releaseAll(PendingFree* newest)
{
    PendingFree* oldest = nullptr;
    while (newest != nullptr)
    {
        PendingFree* const link = std::exchange(newest, newest->next);
        link->next = std::exchange(oldest, link);
    }
    while (oldest != nullptr)
        std::free(std::exchange(oldest, oldest->next));
}

} // namespace Sampler

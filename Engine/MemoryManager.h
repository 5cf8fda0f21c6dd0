// The engine's allocator. It uses the system's allocator, but never frees memory on the audio thread.

#pragma once

#include "velmo_tables.h"

#include <atomic>
#include <cstdint>

namespace Sampler
{

/// Usually, free() only puts a block into a queue, because it may be called on the audio thread. Another thread then
/// calls deallocate(), which returns the blocks to the system. All functions can be called on any thread.
class MemoryManager
{
public:
    MemoryManager();
    /// If the queue isn't empty, a thread frees its blocks. The destructor doesn't wait for this thread.
    ~MemoryManager();
    MemoryManager(const MemoryManager&) = delete;
    MemoryManager& operator=(const MemoryManager&) = delete;

    void* malloc(std::uint64_t size);
    void* realloc(void* block, std::uint64_t size);
    /// Can be called on the audio thread. Doesn't lock or allocate memory.
    void free(void* block);

    /// Frees the blocks in the queue, the oldest first. Returns false if the queue was empty.
    bool deallocate();

    /// Call this with `true` on threads that load or write samples. On these threads, free() returns memory to the
    /// system at once, because they don't have to be fast.
    static void setIsDFDThread(bool isDiskThread);

    /// Reserved for later use: locking pages in memory, preparing a thread and collecting garbage. So far, these
    /// functions do nothing, and nothing calls them.
    void setMemoryLocking(bool) {}
    void intializeThread() {}
    void collect() {}

    /// How many bytes the permanently preloaded samples need. The manager only stores this number, so that it can be
    /// displayed.
    std::uint64_t getAllocatedMemory() const { return allocatedMemory.load(std::memory_order_relaxed); }
    void setAllocatedMemory(std::uint64_t bytes) { allocatedMemory.store(bytes, std::memory_order_relaxed); }

    const velmo_memory_functions* getMemoryFunctions() const { return &memoryFunctions; }

private:
    /// The queue is a linked list. The pointer to the next block is stored in the freed block itself, so the queue
    /// needs no memory.
    struct PendingFree
    {
        PendingFree* next;
    };

    static void releaseAll(PendingFree* newest);

    std::atomic<std::uint64_t> allocatedMemory{0};
    const velmo_memory_functions memoryFunctions;
    /// The newest block in the queue, which is the first element of the linked list.
    std::atomic<PendingFree*> pendingFrees{nullptr};
};

} // namespace Sampler

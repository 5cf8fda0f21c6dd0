// The engine's allocator: the system's, except that a release never happens on the audio thread.

#pragma once

#include "velmo_tables.h"

#include <atomic>
#include <cstdint>

namespace Sampler
{

/// Released blocks wait in a queue until `deallocate` is called; only disk threads return theirs at once. Every
/// function may be called from any thread.
class MemoryManager
{
public:
    MemoryManager();
    /// Doesn't wait for what is still queued: a thread releases it, and is joined when the module is unloaded.
    ~MemoryManager();
    MemoryManager(const MemoryManager&) = delete;
    MemoryManager& operator=(const MemoryManager&) = delete;

    void* malloc(std::uint64_t size);
    void* realloc(void* block, std::uint64_t size);
    /// Audio thread: no locks, no allocation.
    void free(void* block);

    /// Releases the queued blocks in the order of their requests. False when there were none.
    bool deallocate();

    /// Marks the calling thread as a disk thread.
    static void setIsDFDThread(bool isDiskThread);

    /// For allocators that pin pages, keep state for each thread or collect garbage. The system's needs none of it.
    void setMemoryLocking(bool) {}
    void intializeThread() {}
    void collect() {}

    /// A figure for display, the bytes of permanently preloaded samples. The manager only keeps it.
    std::uint64_t getAllocatedMemory() const { return allocatedMemory.load(std::memory_order_relaxed); }
    void setAllocatedMemory(std::uint64_t bytes) { allocatedMemory.store(bytes, std::memory_order_relaxed); }

    const velmo_memory_functions* getMemoryFunctions() const { return &memoryFunctions; }

private:
    /// A released block is its own link in the queue, so queueing needs no memory.
    struct PendingFree
    {
        PendingFree* next;
    };

    static void releaseAll(PendingFree* newest);

    std::atomic<std::uint64_t> allocatedMemory{0};
    const velmo_memory_functions memoryFunctions;
    /// Newest first.
    std::atomic<PendingFree*> pendingFrees{nullptr};
};

} // namespace Sampler

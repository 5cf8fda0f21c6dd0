// An allocator for tests. It counts the calls, and can let an allocation fail. Thread-safe.
#pragma once

#include "velmo_tables.h"

#include <cstdint>
#include <functional>
#include <mutex>
#include <unordered_set>

namespace test
{

/// Allocates memory, and fills it with a pattern instead of zeros. The test fails if some of this memory isn't freed,
/// or if memory from another allocator is freed here.
class CountingMemory
{
public:
    CountingMemory();
    ~CountingMemory();

    const velmo_memory_functions* table() const { return &functions; }

    /// Lets one of the next calls of malloc or realloc fail. `request` says which one: 1 is the next call.
    void failAt(uint64_t request);
    bool hasFailed() const;

    /// Returns the number of calls of malloc and realloc.
    uint64_t requests() const;
    /// Returns the number of calls of malloc, realloc and free.
    uint64_t calls() const;
    /// Returns how often the current thread has called the functions of any CountingMemory.
    static uint64_t callsOnThisThread();
    uint64_t liveBlocks() const;

private:
    void* allocate(uint64_t size);
    void* reallocate(void* block, uint64_t size);
    void release(void* block);
    void countCall();
    bool admitRequest();

    velmo_memory_functions functions;
    mutable std::mutex mutex;
    std::unordered_set<void*> blocks;
    uint64_t requestCount = 0;
    uint64_t callCount = 0;
    uint64_t failingRequest = 0;
};

/// Runs `scenario` again and again. In the first run, the first allocation fails, in the second run the second one, and
/// so on. Stops when a run has no failure. `scenario` has to destroy everything that it creates, because the test fails
/// if memory leaks. Returns the number of runs with a failure.
uint64_t failEachAllocation(const std::function<void(CountingMemory&)>& scenario);

} // namespace test

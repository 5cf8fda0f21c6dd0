// A table of memory functions for tests: it counts what is asked of it and refuses a chosen request. Thread-safe.
#pragma once

#include "velmo_tables.h"

#include <cstdint>
#include <functional>
#include <mutex>
#include <unordered_set>

namespace test
{

/// Fresh blocks hold a pattern, not zeros. A block of another table, or one left at the end, fails the test.
class CountingMemory
{
public:
    CountingMemory();
    ~CountingMemory();

    const velmo_memory_functions* table() const { return &functions; }

    /// Refuses the n-th malloc or realloc from now on, 1 being the next, and only that one.
    void failAt(uint64_t request);
    bool hasFailed() const;

    /// Calls of malloc and realloc.
    uint64_t requests() const;
    /// Calls of malloc, realloc and free.
    uint64_t calls() const;
    /// Those of `calls` that the asking thread made, to this or any other CountingMemory.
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

/// Runs `scenario` with request 1, 2, 3 and so on refused, until a run has met no refusal. The scenario destroys what
/// it made; a leak fails the test. Returns the number of runs that met one.
uint64_t failEachAllocation(const std::function<void(CountingMemory&)>& scenario);

} // namespace test

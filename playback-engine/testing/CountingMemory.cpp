#include "testing/CountingMemory.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace test
{
namespace
{

thread_local uint64_t callsOfThread = 0;

// Only the beginning of each new block is filled with a pattern. This is enough to notice members that were never set.
// A large block would need too much memory if it were filled completely, because the operating system only provides
// memory for the parts that are written.
constexpr uint64_t patternBytes = 65536;

CountingMemory& owner(void* userData)
{
    return *static_cast<CountingMemory*>(userData);
}

} // namespace

CountingMemory::CountingMemory()
{
    functions.malloc = [](uint64_t size, void* self) { return owner(self).allocate(size); };
    functions.free = [](void* block, void* self) { owner(self).release(block); };
    functions.realloc = [](void* block, uint64_t size, void* self) { return owner(self).reallocate(block, size); };
    functions.user_data = this;
}

CountingMemory::~CountingMemory()
{
    EXPECT_EQ(blocks.size(), 0u) << "blocks were leaked";
}

void CountingMemory::failAt(uint64_t request)
{
    const std::lock_guard lock(mutex);
    failingRequest = requestCount + request;
}

bool CountingMemory::hasFailed() const
{
    const std::lock_guard lock(mutex);
    return failingRequest != 0 && requestCount >= failingRequest;
}

uint64_t CountingMemory::requests() const
{
    const std::lock_guard lock(mutex);
    return requestCount;
}

uint64_t CountingMemory::calls() const
{
    const std::lock_guard lock(mutex);
    return callCount;
}

uint64_t CountingMemory::callsOnThisThread()
{
    return callsOfThread;
}

uint64_t CountingMemory::liveBlocks() const
{
    const std::lock_guard lock(mutex);
    return blocks.size();
}

void CountingMemory::countCall()
{
    ++callCount;
    ++callsOfThread;
}

bool CountingMemory::admitRequest()
{
    countCall();
    return ++requestCount != failingRequest;
}

void* CountingMemory::allocate(uint64_t size)
{
    const std::lock_guard lock(mutex);
    void* block = admitRequest() ? std::malloc(size) : nullptr;
    if (block)
    {
        std::memset(block, 0xCD, std::min(size, patternBytes));
        blocks.insert(block);
    }
    return block;
}

void* CountingMemory::reallocate(void* block, uint64_t size)
{
    const std::lock_guard lock(mutex);
    if (!admitRequest())
        return nullptr;
    auto entry = blocks.extract(block);
    if (entry.empty())
    {
        ADD_FAILURE() << "realloc of a block that is not from this table";
        return nullptr;
    }
    void* moved = std::realloc(block, size);
    if (moved)
        entry.value() = moved;
    blocks.insert(std::move(entry));
    return moved;
}

void CountingMemory::release(void* block)
{
    const std::lock_guard lock(mutex);
    countCall();
    if (blocks.erase(block) == 1)
        std::free(block);
    else if (block)
        ADD_FAILURE() << "free of a block that is not from this table";
}

uint64_t failEachAllocation(const std::function<void(CountingMemory&)>& scenario)
{
    for (uint64_t request = 1;; ++request)
    {
        SCOPED_TRACE("refusing request " + std::to_string(request));
        CountingMemory memory;
        memory.failAt(request);
        scenario(memory);
        if (!memory.hasFailed())
            return request - 1;
    }
}

} // namespace test

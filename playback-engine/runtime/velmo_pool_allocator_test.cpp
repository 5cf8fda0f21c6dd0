/*
 * Runs the allocator on a parent that counts its blocks and can be told to fail. The counts show
 * whether the pool or the parent has served a request, and the arena itself is one live block of
 * the parent.
 */
#include "runtime/velmo_pool_allocator.h"

#include "testing/CountingMemory.h"

#include <gtest/gtest.h>

#include <cstring>
#include <thread>
#include <vector>

namespace
{

struct PoolAllocator : testing::Test
{
    PoolAllocator() { EXPECT_EQ(velmo_pool_allocator_initialize(&allocator, parent.table(), 1024, 16), velmo_success); }
    ~PoolAllocator() override { velmo_pool_allocator_destroy(&allocator); }

    char* allocate(uint64_t size) { return static_cast<char*>(table.malloc(size, table.user_data)); }
    char* resize(void* block, uint64_t size) { return static_cast<char*>(table.realloc(block, size, table.user_data)); }
    void release(void* block) { table.free(block, table.user_data); }

    test::CountingMemory parent;
    velmo_pool_allocator allocator;
    // A reference, because the constructor body fills in the functions after the members are
    // initialised. A copy would miss them.
    const velmo_memory_functions& table = allocator.memory_functions;
};

TEST_F(PoolAllocator, RequestsThatDoNotFitIntoThePoolGoToTheParent)
{
    char* text = std::strcpy(allocate(100), "kept");
    EXPECT_EQ(parent.liveBlocks(), 1u);

    parent.failAt(1);
    // 2000 bytes exceed the arena of 1024, so the parent is asked and fails. The old block must
    // survive this.
    EXPECT_EQ(resize(text, 2000), nullptr);
    // The inner call moves the text from the pool to the parent, and the outer call resizes it
    // there.
    text = resize(resize(text, 2000), 4000);
    EXPECT_STREQ(text, "kept");
    EXPECT_EQ(parent.liveBlocks(), 2u);
    release(text);
    EXPECT_EQ(parent.liveBlocks(), 1u);
}

TEST_F(PoolAllocator, ResizesOnlyBeforeTheFirstRequest)
{
    EXPECT_EQ(velmo_pool_allocator_resize(&allocator, 3000, 16), velmo_error_invalidinput);
    parent.failAt(1);
    EXPECT_EQ(velmo_pool_allocator_resize(&allocator, 8192, 16), velmo_error_outofmemory);
    EXPECT_EQ(velmo_pool_allocator_resize(&allocator, 8192, 16), velmo_success);

    const uint64_t calls = parent.calls();
    // 4096 bytes fit into the new arena but not into the first one, so an unchanged call count
    // proves that the pool has grown.
    release(allocate(4096));
    EXPECT_EQ(parent.calls(), calls);
    EXPECT_EQ(velmo_pool_allocator_resize(&allocator, 16384, 16), velmo_error_forbidden);
}

TEST_F(PoolAllocator, AFailedInitialisationLeavesNothingToDestroy)
{
    velmo_pool_allocator other;
    EXPECT_EQ(velmo_pool_allocator_initialize(&other, parent.table(), 0, 16), velmo_error_invalidinput);
    parent.failAt(1);
    EXPECT_EQ(velmo_pool_allocator_initialize(&other, parent.table(), 64, 16), velmo_error_outofmemory);
    velmo_pool_allocator_destroy(&other);
}

TEST_F(PoolAllocator, ThreadsGetBlocksOfTheirOwn)
{
    const auto churn = [this](char mark)
    {
        // Three blocks of up to 700 bytes can exceed the arena, so blocks may also move to the
        // parent.
        for (int round = 1; round < 5000; ++round)
        {
            char* block = allocate(1 + round % 200);
            *block = mark;
            block = resize(block, 1 + round % 700);
            EXPECT_EQ(*block, mark);
            release(block);
        }
    };
    // The destructor of each std::jthread joins it, so all threads end before the fixture is
    // destroyed.
    std::vector<std::jthread> threads;
    for (const char mark : {'a', 'b', 'c'})
        threads.emplace_back(churn, mark);
}

} // namespace

/*
 * Checks the buddy allocator with a small arena of 60 slots, which the fixture initialises before
 * each test. The slot count isn't a power of two, so the pool begins with several blocks of
 * different orders. One test uses random sizes with a fixed seed, so each run makes the same
 * requests.
 */
#include "runtime/velmo_memory_pool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <random>
#include <span>
#include <vector>

namespace
{

struct MemoryPool : testing::Test
{
    MemoryPool() { velmo_memory_pool_initialize(&pool, arena, sizeof arena, 16); }

    alignas(16) uint8_t arena[1024];
    velmo_memory_pool pool;
};

TEST_F(MemoryPool, SlotsArePowersOfTwoFrom8To4096)
{
    EXPECT_EQ(pool.slot_count, 60);
    for (const auto& [requested, granted] : {std::pair{-1, 8}, {3, 8}, {17, 32}, {10000, 4096}})
    {
        velmo_memory_pool_initialize(&pool, arena, sizeof arena, requested);
        EXPECT_EQ(pool.slot_size, granted);
    }
    // The last slot size, 4096, exceeds the whole arena, so there are no slots.
    EXPECT_EQ(velmo_memory_pool_malloc(&pool, 1), nullptr);
    EXPECT_EQ(velmo_memory_pool_roundup(&pool, (1u << 30) + 1), 0u);
}

TEST_F(MemoryPool, BlocksNeverOverlapAndMergeAgainAfterRandomFrees)
{
    std::mt19937 random(1);
    std::vector<std::span<uint8_t>> blocks;
    const auto freeOne = [&]
    {
        std::swap(blocks[random() % blocks.size()], blocks.back());
        const std::span block = blocks.back();
        // Each block was filled with one byte value. If another block overlapped it, the bytes
        // could differ.
        EXPECT_EQ(std::ranges::count(block, block.front()), std::ssize(block));
        velmo_memory_pool_free(&pool, block.data());
        blocks.pop_back();
    };

    for (int round = 0; round < 5000; ++round)
    {
        const size_t size = 1 + random() % 100;
        if (void* block = velmo_memory_pool_malloc(&pool, size))
            blocks.emplace_back(static_cast<uint8_t*>(std::memset(block, round, size)), size);
        else
            freeOne();
    }
    while (!blocks.empty())
        freeOne();

    // Succeeds only if the frees have restored the initial blocks, which together are all 60
    // slots.
    for (const int slots : {32, 16, 8, 4})
        EXPECT_NE(velmo_memory_pool_malloc(&pool, slots * 16), nullptr) << slots;
    EXPECT_EQ(velmo_memory_pool_malloc(&pool, 1), nullptr);
}

TEST_F(MemoryPool, ReallocMovesOnlyWhenItMustAndKeepsTheContents)
{
    auto* text = std::strcpy(static_cast<char*>(velmo_memory_pool_malloc(&pool, 17)), "sixteen letters.");
    EXPECT_EQ(velmo_memory_pool_size(&pool, text), 32u);
    EXPECT_EQ(velmo_memory_pool_realloc(&pool, text, 32), text);
    // 513 bytes would need a block of 1024, which is 64 slots. The text must survive this failure,
    // because the next line moves it.
    EXPECT_EQ(velmo_memory_pool_realloc(&pool, text, 513), nullptr);
    EXPECT_STREQ(static_cast<char*>(velmo_memory_pool_realloc(&pool, text, 33)), "sixteen letters.");
}

} // namespace

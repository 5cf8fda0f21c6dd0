/*
 * Checks the hash table through its public functions. Small helpers derive both the key and the
 * value from one number, so that a test can recalculate what a key must return. The fixture owns
 * the allocator and the table, but each test creates the table itself before it adds pairs.
 */
#include "runtime/velmo_hash_table.h"

#include "testing/CountingMemory.h"

#include <gtest/gtest.h>

#include <vector>

namespace
{

void* key(uint32_t number)
{
    return HashTableValueFromNumber(number * 16);
}

// The tests start at 1, because the value for 0 would be null, which looks like a missing key.
int put(HashTable* table, uint32_t number)
{
    return HashTablePut(table, key(number), HashTableValueFromNumber(number));
}

uint32_t get(const HashTable* table, uint32_t number)
{
    return HashTableNumberFromValue(HashTableGet(table, key(number)));
}

struct Hashing : testing::Test
{
    // Also runs if an assertion ends a test early. Some tests destroy the table themselves, so
    // HashTableDestroy() must accept a table that it has already destroyed.
    ~Hashing() override { HashTableDestroy(&table); }

    test::CountingMemory memory;
    HashTable table{};
};

TEST_F(Hashing, TheCapacityDeterminesTheNumberOfBuckets)
{
    for (const auto& [capacity, buckets] : {std::pair{0, 5}, {239, 79}, {255, 89}, {8192, 2731}})
    {
        ASSERT_TRUE(HashTableCreate(&table, memory.table(), capacity, false));
        EXPECT_EQ(HashTableGetNumBuckets(&table), buckets);
        HashTableDestroy(&table);
    }
}

TEST_F(Hashing, The76thPairRehashesFiveBucketsTo29)
{
    ASSERT_TRUE(HashTableCreate(&table, memory.table(), 0, false));
    for (uint32_t number = 1; number <= 76; ++number)
    {
        // Checked before the pair is added: in the last round, 75 pairs still share 5 buckets,
        // which is 15 for each.
        EXPECT_EQ(HashTableGetNumBuckets(&table), 5);
        ASSERT_EQ(put(&table, number), 0);
    }
    EXPECT_EQ(HashTableGetNumBuckets(&table), 29);

    // Continues past 76, so that it also removes the keys 77 and 79, which don't exist. This
    // mustn't change the size.
    for (uint32_t number = 1; number <= 80; number += 2)
        HashTableRemove(&table, key(number));
    EXPECT_EQ(HashTableSize(&table), 38);
    for (uint32_t number = 1; number <= 76; ++number)
    {
        EXPECT_EQ(get(&table, number), number % 2 ? 0 : number);
        EXPECT_EQ(HashTableContainsValue(&table, HashTableValueFromNumber(number)), number % 2 == 0);
    }

    HashTableRemoveAll(&table);
    EXPECT_TRUE(HashTableIsEmpty(&table));
    EXPECT_EQ(HashTableGetNumBuckets(&table), 5);
}

TEST_F(Hashing, IfGrowthIsDisabledAFullTableAcceptsOnlyExistingKeys)
{
    ASSERT_TRUE(HashTableCreate(&table, memory.table(), 100, true));
    const uint64_t calls = memory.calls();
    for (uint32_t number = 1; number <= 100; ++number)
        ASSERT_EQ(put(&table, number), 0);
    EXPECT_EQ(put(&table, 101), -1);
    EXPECT_EQ(put(&table, 100), 0);
    HashTableRemove(&table, key(1));
    EXPECT_EQ(put(&table, 101), 0);
    EXPECT_EQ(memory.calls(), calls);
}

TEST_F(Hashing, StringKeysAreComparedByContentAndReleased)
{
    // Static, because a lambda can only be converted to a function pointer if it captures nothing.
    static std::vector<void*> released;
    released.clear();
    const HashTableRelease note = [](void* pointer) { released.push_back(pointer); };
    char name[] = "a", sameName[] = "a", first[] = "first", second[] = "second";
    ASSERT_TRUE(HashTableCreate(&table, memory.table(), 0, false));
    HashTableUseStringKeys(&table);
    HashTableSetDeallocationFunctions(&table, note, note);

    ASSERT_EQ(HashTablePut(&table, name, first), 0);
    ASSERT_EQ(HashTablePut(&table, name, first), 0);
    // The previous call stored the same pointers again, and released nothing. This key has equal
    // text at another address, so the old pair is released here, and the new pair when the table
    // is destroyed.
    ASSERT_EQ(HashTablePut(&table, sameName, second), 0);
    EXPECT_EQ(HashTableGet(&table, "a"), second);
    HashTableDestroy(&table);
    EXPECT_EQ(released, (std::vector<void*>{name, first, sameName, second}));
    // The byte must count as 233, even where `char` is signed and would make it -23.
    EXPECT_EQ(HashTableStringHashFunction("\xE9"), 5381u * 33 + 0xE9);
}

TEST_F(Hashing, AFailedAllocationLosesNoPair)
{
    test::failEachAllocation(
        [this](test::CountingMemory& failing)
        {
            if (!HashTableCreate(&table, failing.table(), 2, false))
                return;
            std::vector<uint32_t> expected;
            // A failed put is recorded as 0, which is also what get() returns for a missing key.
            // The check follows after all 80 puts, so it notices if a later failure has damaged an
            // earlier pair.
            for (uint32_t number = 1; number <= 80; ++number)
                expected.push_back(put(&table, number) == 0 ? number : 0);
            for (uint32_t number = 1; number <= 80; ++number)
                EXPECT_EQ(get(&table, number), expected[number - 1]);
            HashTableDestroy(&table);
        });
}

} // namespace

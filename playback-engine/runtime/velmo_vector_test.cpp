#include "runtime/velmo_vector.h"

#include "testing/CountingMemory.h"

#include <gtest/gtest.h>

#include <vector>

namespace
{

using Numbers = std::vector<int>;

Numbers destroyed;

struct Vector : testing::Test
{
    Vector()
    {
        destroyed.clear();
        velmo_vector_initialize(&vector, memory.table(), [](int* element) { destroyed.push_back(*element); });
    }
    ~Vector() override { velmo_vector_destroy(&vector); }

    void fill(const Numbers& numbers)
    {
        ASSERT_TRUE(velmo_vector_append_range(&vector, numbers.data(), numbers.size()));
    }
    Numbers contents() const { return {vector.begin(), vector.end()}; }

    test::CountingMemory memory;
    velmo_vector<int> vector;
};

TEST_F(Vector, GrowsByDoublingButReservesExactly)
{
    for (const uint32_t capacity : {1, 2, 4, 4, 8})
    {
        ASSERT_TRUE(velmo_vector_append(&vector, 7));
        EXPECT_EQ(vector.capacity, capacity);
    }
    ASSERT_TRUE(velmo_vector_reserve(&vector, 11));
    EXPECT_EQ(vector.capacity, 11u);
    ASSERT_TRUE(velmo_vector_resize(&vector, 30));
    EXPECT_EQ(vector.capacity, 44u);
}

TEST_F(Vector, InsertingKeepsTheOrder)
{
    fill({1, 4});
    int* opened = velmo_vector_insert(&vector, 1, 2);
    opened[0] = 2;
    opened[1] = 3;
    // Insert a copy of an element of the same vector. The vector has to grow for this, which may move the element in
    // memory.
    ASSERT_TRUE(velmo_vector_push_front(&vector, velmo_vector_back(&vector)));
    EXPECT_FALSE(velmo_vector_insert(&vector, 0, 0));
    EXPECT_FALSE(velmo_vector_push_back(&vector, nullptr));
    EXPECT_EQ(contents(), (Numbers{4, 1, 2, 3, 4}));
}

TEST_F(Vector, RemovedElementsAreDestroyedOnceAndInOrder)
{
    fill({1, 2, 3, 4, 5, 6, 7, 8});
    velmo_vector_erase(&vector, 7, 2);
    velmo_vector_erase(&vector, 2, UINT32_MAX);
    velmo_vector_erase(&vector, 1, 2);
    EXPECT_EQ(contents(), (Numbers{1, 4, 5, 6, 7, 8}));
    ASSERT_TRUE(velmo_vector_resize(&vector, 4));
    velmo_vector_pop_front(&vector);
    velmo_vector_pop_back(&vector);
    velmo_vector_clear(&vector);
    velmo_vector_pop_back(&vector);
    velmo_vector_pop_front(&vector);
    EXPECT_EQ(destroyed, (Numbers{2, 3, 7, 8, 1, 6, 4, 5}));
    EXPECT_EQ(velmo_vector_front(&vector), nullptr);

    EXPECT_EQ(vector.capacity, 8u);
    velmo_vector_clear(&vector, true);
    EXPECT_EQ(memory.liveBlocks(), 0u);
}

TEST_F(Vector, FailedGrowthChangesNothing)
{
    fill({1, 2});
    memory.failAt(1);
    EXPECT_FALSE(velmo_vector_insert(&vector, 0));
    EXPECT_FALSE(velmo_vector_insert(&vector, 0, UINT32_MAX));
    EXPECT_FALSE(velmo_vector_resize(&vector, 1u << 30));
    EXPECT_EQ(contents(), (Numbers{1, 2}));
    EXPECT_EQ(vector.capacity, 2u);
}

} // namespace

/*
 * Checks type safety, ownership and failures of the variant with an allocator that counts its live
 * blocks. Only `first` is given this allocator. `second` starts without one and takes it over when
 * `first` is assigned to it.
 */
#include "runtime/velmo_variant.h"

#include "testing/CountingMemory.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{

struct Variant : testing::Test
{
    Variant()
    {
        velmo_variant_initialize(&first);
        velmo_variant_initialize(&second);
        velmo_variant_set_allocation_functions(&first, memory.table());
    }
    ~Variant() override
    {
        // Runs while `memory` still exists, because the variants free their arrays through it.
        velmo_variant_destroy(&first);
        velmo_variant_destroy(&second);
    }

    bool areEqual() const { return velmo_variant_compare(&first, &second); }

    test::CountingMemory memory;
    velmo_variant first;
    velmo_variant second;
    double numbers[2] = {1.5, 2.5};
};

TEST_F(Variant, ScalarsKeepTheirType)
{
    // Both are still empty, which counts as equal.
    EXPECT_TRUE(areEqual());
    velmo_variant_set_int32(&first, 3);
    velmo_variant_set_double(&second, 3.0);
    EXPECT_FALSE(areEqual());

    int32_t integer = -1;
    EXPECT_FALSE(velmo_variant_get_int32(&second, &integer));
    // A getter for the wrong type must leave its output alone.
    EXPECT_EQ(integer, -1);
    EXPECT_TRUE(velmo_variant_get_int32(&first, &integer));
    EXPECT_EQ(integer, 3);

    velmo_variant_set_double(&first, 0.0);
    velmo_variant_set_double(&second, -0.0);
    EXPECT_TRUE(areEqual());
    velmo_variant_set_double(&first, NAN);
    EXPECT_FALSE(velmo_variant_compare(&first, &first));
}

TEST_F(Variant, AssigningABorrowedArrayMakesAnOwnedCopy)
{
    ASSERT_TRUE(velmo_variant_set_double_array(&first, numbers, 2, false));
    EXPECT_EQ(memory.liveBlocks(), 0u);
    ASSERT_TRUE(velmo_variant_assign(&second, &first));
    EXPECT_TRUE(areEqual());
    // `first` still refers to `numbers` and sees the change, while the copy in `second` keeps 2.5.
    numbers[1] = 9;
    EXPECT_FALSE(areEqual());

    // The source is also the target here, so its elements must be copied before they are freed.
    ASSERT_TRUE(velmo_variant_assign(&second, &second));
    const double* elements = nullptr;
    uint32_t count = 0;
    ASSERT_TRUE(velmo_variant_get_double_array(&second, &elements, &count));
    ASSERT_EQ(count, 2u);
    EXPECT_EQ(elements[1], 2.5);

    // Replacing the array with a scalar must free the copy, the only block still allocated.
    velmo_variant_set_bool(&second, true);
    EXPECT_EQ(memory.liveBlocks(), 0u);
}

TEST_F(Variant, AFailureLeavesNoValue)
{
    ASSERT_TRUE(velmo_variant_set_double_array(&first, numbers, 2, true));
    memory.failAt(1);
    EXPECT_FALSE(velmo_variant_assign(&second, &first));
    // Fails because of the null pointer, without needing memory, and still releases the array that
    // `first` owned.
    EXPECT_FALSE(velmo_variant_set_double_array(&first, nullptr, 2, false));
    for (const velmo_variant* variant : {&first, &second})
    {
        EXPECT_EQ(velmo_variant_get_type(variant), velmo_variant_type_none);
        EXPECT_EQ(velmo_variant_get_array_size(variant), 0u);
    }

    // Null is allowed for an empty array. The variant then has an array type, unlike after a
    // failure.
    EXPECT_TRUE(velmo_variant_set_double_array(&first, nullptr, 0, true));
    EXPECT_EQ(velmo_variant_get_type(&first), velmo_variant_type_double_array);
}

} // namespace

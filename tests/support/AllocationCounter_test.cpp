#include "AllocationCounter.h"

#include <gtest/gtest.h>

#include <vector>

TEST(AllocationCounter, CountsAllocationsOfTheStandardLibrary)
{
    const test::AllocationCounter counter;
    {
        const std::vector<int> numbers(100);
    }
    EXPECT_EQ(counter.allocations(), 1u);
    EXPECT_EQ(counter.releases(), 1u);
}

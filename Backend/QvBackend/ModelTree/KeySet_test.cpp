/*
 * Checks the key sets at the edges of the keyboard and with extreme integers.
 */
#include "QvBackend/ModelTree/KeySet.h"

#include <gtest/gtest.h>

#include <climits>

namespace Sampler
{

TEST(KeySet, RangesAreCutToTheKeyboard)
{
    // Some pairs have `low` above `high`, such as 64 and 63; the expected condition is then false
    // for each key.
    for (const int low : {INT_MIN, -1, 0, 1, 63, 64, 127, 128})
        for (const int high : {-1, 0, 63, 64, 126, 127, 128, INT_MAX})
            for (int key = -1; key <= 128; ++key)
                ASSERT_EQ(containsKey(makeKeyRange(low, high), key), isKey(key) && low <= key && key <= high)
                    << low << " to " << high << ", key " << key;
}

TEST(KeySet, UntransposingRemovesKeysOutsideTheKeyboard)
{
    const auto keys = makeKeyRange(60, 72);
    EXPECT_EQ(untranspose(keys, 12), makeKeyRange(48, 60));
    // Key 60 moves to 120. Keys above 67 would pass 127, so they drop out.
    EXPECT_EQ(untranspose(keys, -60), makeKeyRange(120, 127));
    EXPECT_EQ(untranspose(keys, 70), makeKeyRange(0, 2));
    // An int can't hold the negated INT_MIN, so the shift has to be limited first.
    EXPECT_TRUE(untranspose(keys, INT_MIN).none());
    EXPECT_TRUE(untranspose(keys, 128).none());
}

TEST(KeySet, AnInvalidSwitchValueGivesAnEmptySet)
{
    EXPECT_EQ(makeSwitchBitmap(60, false), KeySet().set(60));
    EXPECT_EQ(makeSwitchBitmap(60, true), makeKeyRange(60, 127));
    for (const int value : {-1, 128, 129})
        EXPECT_TRUE((makeSwitchBitmap(value, false) | makeSwitchBitmap(value, true)).none()) << value;
}

} // namespace Sampler

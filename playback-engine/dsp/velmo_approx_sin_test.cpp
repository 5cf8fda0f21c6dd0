#include "dsp/velmo_approx_sin.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <thread>

TEST(ApproxSin, TheTableIsCompleteForEveryThreadThatRequestsIt)
{
    const auto constructAndRead = []
    {
        velmo_approx_sin_construct_table();
        for (int percent = 100; percent >= 0; --percent)
            EXPECT_NEAR(velmo_approx_sin(percent / 100.0), std::sin(percent / 200.0 * std::numbers::pi), 0.0008);
    };
    const std::jthread other(constructAndRead);
    constructAndRead();
}

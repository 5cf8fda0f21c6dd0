#include "PerformanceStatistics.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

using namespace std::chrono_literals;

const PerformanceStatistics::Clock::time_point start = PerformanceStatistics::Clock::now();

TEST(PerformanceStatistics, TheLoadIsUpdatedForEachBlockAndThePeakIsKept)
{
    PerformanceStatistics statistics;
    statistics.startBuffer(0.1, start);
    statistics.endBuffer(start + 25ms);
    EXPECT_DOUBLE_EQ(statistics.getLoad(), 25.0);

    statistics.startBuffer(0.1, start + 100ms);
    statistics.endBuffer(start + 110ms);
    EXPECT_DOUBLE_EQ(statistics.getLoad(), 10.0);
    EXPECT_DOUBLE_EQ(statistics.getPeakLoad(), 25.0);
}

TEST(PerformanceStatistics, EndingABufferWithoutAValidStartDoesNotChangeTheLoad)
{
    PerformanceStatistics statistics;
    statistics.startBuffer(0.1, start);
    statistics.endBuffer(start + 25ms);

    statistics.endBuffer(start + 1s);
    statistics.startBuffer(0.0, start);
    statistics.endBuffer(start + 1s);
    EXPECT_DOUBLE_EQ(statistics.getLoad(), 25.0);
}

} // namespace
} // namespace Sampler

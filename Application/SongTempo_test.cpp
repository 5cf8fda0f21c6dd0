#include "SongTempo.h"

#include <gtest/gtest.h>

#include <cmath>

using Sampler::SongTempo;

namespace
{

/// Tells its positions in ticks, as Ardour does.
struct Host
{
    /// The largest difference from the true tempo in the middle of a block, after the first quarter of a second.
    double findLargestError(double seconds)
    {
        double largest = 0.0;
        for (const double start = time; time < start + seconds; time += block)
        {
            const double followed = tempo.follow(time, std::round(position * 1920) / 1920, toldTempo, block);
            const double middle = trueTempo + slope * block / 2;
            if (time > start + 0.25)
                largest = std::max(largest, std::abs(followed - middle));
            position += middle / 60 * block;
            trueTempo += slope * block;
        }
        return largest;
    }

    double block, toldTempo, trueTempo, slope = 0.0;
    double time = 0.0, position = 0.0;
    SongTempo tempo{};
};

} // namespace

TEST(SongTempo, FollowsThePositionsWhereTheToldTempoIsAnother)
{
    for (const double block : {256 / 48000.0, 1024 / 48000.0, 8192 / 48000.0})
    {
        EXPECT_EQ((Host{block, 97.3, 97.3}.findLargestError(20)), 0.0) << block;
        EXPECT_LT((Host{block, 180, 90}.findLargestError(20)), 1.0) << "told in eighths, " << block;
        for (const double slope : {8.0, -8.0})
            EXPECT_LT((Host{block, 100, 100, slope}.findLargestError(7)), 1.8) << slope << ", " << block;
    }
}

TEST(SongTempo, AJumpOrALoopIsNoSpeed)
{
    Host host{0.01, 120, 120};
    for (const double jump : {0.02, 8.0, -8.0})
    {
        host.findLargestError(1);
        host.time += jump;
        host.position += jump;
        for (int block = 0; block < 30; ++block, host.time += 0.01, host.position += 0.02)
            EXPECT_EQ(host.tempo.follow(host.time, host.position, 120, 0.01), 120) << jump;
    }
}

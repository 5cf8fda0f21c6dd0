/*
 * Tests the conversion between envelope values and handle positions in both directions. The cases
 * cover fixed positions, round trips from pixel to value and back, positions outside the tracks,
 * and a graph without space.
 */
#include "QvFrontend/ArticulationOptions/Envelope/EnvelopeLayout.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

TEST(EnvelopeLayout, ConvertsTimesAndSlopesToHandlePositions)
{
    const EnvelopeLayout layout(420, 300);
    // At this size, the attack track goes from x = 15 to 170. Too short times and NaN stay at its
    // start, while a huge time stops at the pixel limit of 10000.
    for (const auto& [time, x] :
         {std::pair(-3.0, 15), {5, 15}, {6, 16}, {1000, 52}, {15000, 170}, {1e30, 10000}, {NAN, 15}})
        EXPECT_EQ(layout.attack.placeTime(time).toString(), juce::String(x) + ", 48") << time;
    EXPECT_EQ(layout.release.placeTime(2700).toString(), "276, 278");
    EXPECT_EQ(layout.attack.placeSlope(1000, 0.5).toString(), "31, 163");
}

TEST(EnvelopeLayout, ADraggedHandleFollowsTheMouseWithinItsRange)
{
    for (const int width : {325, 420, 633})
    {
        const EnvelopeLayout layout(width, 129);
        for (const auto& stage : {layout.attack, layout.release})
        {
            EXPECT_EQ(stage.getTimeAt(-50), 5);
            EXPECT_NEAR(stage.getTimeAt(2000), 5 + stage.timeSpan, 0.01);
            // Allow one pixel of difference, because getTimeAt rounds the track length down and
            // placeTime cuts off fractions.
            for (auto x = static_cast<int>(stage.timeTrack.getStartX()); x < stage.timeTrack.getEndX(); ++x)
                EXPECT_NEAR(stage.placeTime(stage.getTimeAt(x)).x, x, 1);
            EXPECT_EQ(stage.placeSlope(5, *stage.getSlopeAt(60)).y, 60);
            EXPECT_EQ(stage.getSlopeAt(-50), 1.0);
            EXPECT_EQ(stage.getSlopeAt(500), 0.0);
        }
    }
}

TEST(EnvelopeLayout, ATooSmallGraphReturnsTheShortestTimeAndNoSlope)
{
    // The width 0 leaves no time track. The height 50 leaves an editor of 5 pixels, which is less
    // than the two insets of the slope line.
    const EnvelopeLayout layout(0, 50);
    EXPECT_EQ(layout.attack.placeTime(1000).x, 10);
    EXPECT_EQ(layout.attack.getTimeAt(100), 5);
    EXPECT_FALSE(layout.attack.getSlopeAt(20));
}

} // namespace
} // namespace Sampler

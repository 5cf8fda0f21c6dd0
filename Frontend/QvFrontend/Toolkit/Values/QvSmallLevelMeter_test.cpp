#include "QvFrontend/Toolkit/Values/QvSmallLevelMeter.h"

#include "QvFrontend/Toolkit/testing/RepaintCounter.h"
#include "QvFrontend/Toolkit/testing/Screen.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

TEST(SmallLevelMeter, GrowsFromItsBaseLineAndEndsInRed)
{
    constexpr juce::uint32 grey = 0xff4f4f4f, red = 0xff440202, nothing = 0;
    const test::Screen screen;
    for (const bool vertical : {false, true})
    {
        QvSmallLevelMeter meter(vertical, -90.0f, 0.0f);
        meter.setSize(vertical ? 10 : 100, vertical ? 100 : 10);
        for (const auto& [level, distance, colour] : {std::tuple(6.0f, 50, grey),
                                                      {6.0f, 96, red},
                                                      {-45.0f, 49, grey},
                                                      {-45.0f, 50, nothing},
                                                      {-45.0f, 99, red},
                                                      {NAN, 0, grey},
                                                      {NAN, 1, nothing}})
        {
            meter.setValue(level);
            const auto image = meter.createComponentSnapshot(meter.getLocalBounds());
            EXPECT_EQ((vertical ? image.getPixelAt(5, 99 - distance) : image.getPixelAt(distance, 5)).getARGB(), colour)
                << level << " at " << distance;
        }
    }
}

TEST(SmallLevelMeter, AnUnchangedLevelRepaintsNothing)
{
    test::Screen screen;
    QvSmallLevelMeter meter(false, -90.0f, 0.0f);
    screen.show(meter, 100, 10);
    const test::RepaintCounter repaints(meter);
    for (const float level : {-100.0f, -200.0f, NAN})
        meter.setValue(level);
    EXPECT_EQ(repaints.count, 1);
}

} // namespace
} // namespace Sampler

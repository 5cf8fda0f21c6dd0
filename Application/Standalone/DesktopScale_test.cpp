#include "Standalone/DesktopScale.h"

#include "QvFrontend/Toolkit/testing/Screen.h"
#include "QvFrontend/Toolkit/testing/VirtualDisplay.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

TEST(DesktopScale, FollowsTheFontDpiAndIsNeverLessThanOne)
{
    const test::Screen screen;
    EXPECT_EQ(getDesktopScale(), 1.0f);
    for (const auto& [resources, scale] : {std::pair{"Xft.antialias:\t1\nXft.dpi:\t120\n", 1.25f},
                                           {"Xft.dpi:144\nXft.hinting:\t1\n", 1.5f},
                                           {"Xft.dpi:\t72\n", 1.0f},
                                           {"Xft.dpi:\n", 1.0f},
                                           {"", 1.0f}})
    {
        test::display::setResources(resources);
        EXPECT_EQ(getDesktopScale(), scale) << resources;
    }
}

} // namespace
} // namespace Sampler

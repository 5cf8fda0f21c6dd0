#include "QvFrontend/Toolkit/Dialogs/DesktopPanels.h"

#include "QvFrontend/Toolkit/testing/Screen.h"
#include "QvFrontend/Toolkit/testing/WindowManager.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

using Area = juce::Rectangle<int>;

TEST(DesktopPanels, OnlyTheMonitorWithThePanelHasLessSpace)
{
    const Area laptop(1366, 768), right(1366, 0, 1920, 1080);
    struct Case
    {
        DesktopPanels panels;
        Area laptopSpace, rightSpace;
    };
    for (const auto& [panels, laptopSpace, rightSpace] :
         {Case{{}, laptop, right}, Case{{{{0, 728, 1366, 40}}, {3286, 728}}, {1366, 728}, right},
          Case{{{{1366, 0, 1920, 30}, {3226, 30, 60, 1050}}, {}}, laptop, {1366, 30, 1860, 1050}},
          // The panel is shorter than the edge of the monitor.
          Case{{{{400, 718, 600, 50}}, {}}, {1366, 718}, right},
          // In GNOME, only the work area is known.
          Case{{{}, {0, 30, 3286, 1050}}, {0, 30, 1366, 738}, {1366, 30, 1920, 1050}},
          // The work area leaves out the panel of the laptop, and so a large part of the other monitor.
          Case{{{}, {3286, 728}}, {1366, 728}, right},
          // To reserve 60 pixels at the left edge of the right monitor, a panel also has to reserve the laptop's
          // screen.
          Case{{{{0, 0, 1426, 1080}}, {}}, laptop, {1426, 0, 1860, 1080}}})
    {
        EXPECT_EQ(withoutPanels(laptop, panels), laptopSpace);
        EXPECT_EQ(withoutPanels(right, panels), rightSpace);
    }
}

TEST(DesktopPanels, AreFoundIfTheyReserveSpace)
{
    const test::Openbox manager(0);
    test::Screen screen;
    constexpr int height = 40;
    const Area area(0, test::display::height - height, test::display::width, height);
    juce::Component panel, hiddenPanel;
    panel.setBounds(area);
    hiddenPanel.setBounds(0, 0, 100, height);
    for (auto* const component : {&panel, &hiddenPanel})
    {
        component->addToDesktop(0);
        const long reserved = component == &panel ? height : 0;
        test::display::setProperty(*component, "_NET_WM_STRUT_PARTIAL",
                                   {0, 0, 0, reserved, 0, 0, 0, 0, 0, 0, 0, test::display::width - 1});
        component->setVisible(true);
    }
    EXPECT_TRUE(screen.waitUntil([&] { return findPanels().reservedAreas == std::vector{area}; }));
}

} // namespace
} // namespace Sampler

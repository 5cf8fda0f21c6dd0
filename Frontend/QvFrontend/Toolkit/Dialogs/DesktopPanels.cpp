#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "QvFrontend/Toolkit/Dialogs/DesktopPanels.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{
namespace
{

/// Returns no numbers if the property doesn't exist, or contains something else.
std::vector<long> readNumbers(Display* display, Window window, const char* property, Atom type, long maxCount)
{
    using namespace juce::XWindowSystemUtilities;
    const GetXProperty found(display, window, Atoms::getCreating(display, property), 0, maxCount, false, type);
    if (!found.success || found.actualFormat != 32)
        return {};
    const auto* const numbers = reinterpret_cast<const long*>(found.data);
    return {numbers, numbers + found.numItems};
}

} // namespace

DesktopPanels findPanels()
{
    auto& system = *juce::XWindowSystem::getInstance();
    auto* const display = system.getDisplay();
    if (display == nullptr)
        return {};

    const juce::XWindowSystemUtilities::ScopedXLock lock;
    const Window root = DefaultRootWindow(display);
    DesktopPanels panels;
    if (const auto area = readNumbers(display, root, "_NET_WORKAREA", XA_CARDINAL, 4); area.size() == 4)
        panels.workArea = juce::Rectangle<long>(area[0], area[1], area[2], area[3]).toNearestInt();

    const auto screen = system.getWindowBounds(root, None);
    constexpr long maxWindowCount = 1000;
    for (const auto window : readNumbers(display, root, "_NET_CLIENT_LIST", XA_WINDOW, maxWindowCount))
    {
        // _NET_WM_STRUT_PARTIAL begins with the sizes of the areas that the window reserves at the left, right, upper
        // and lower edge of the screen. After that, it tells where each area starts and ends along its edge.
        const auto strut = readNumbers(display, window, "_NET_WM_STRUT_PARTIAL", XA_CARDINAL, 12);
        if (strut.size() < 12)
            continue;
        using Area = juce::Rectangle<long>;
        for (const auto& area : {Area(0, strut[4], strut[0], strut[5] - strut[4] + 1),
                                 Area(screen.getRight() - strut[1], strut[6], strut[1], strut[7] - strut[6] + 1),
                                 Area(strut[8], 0, strut[9] - strut[8] + 1, strut[2]),
                                 Area(strut[10], screen.getBottom() - strut[3], strut[11] - strut[10] + 1, strut[3])})
            if (!area.isEmpty())
                panels.reservedAreas.push_back(area.toNearestInt());
    }
    return panels;
}

juce::Rectangle<int> withoutPanels(juce::Rectangle<int> monitor, const DesktopPanels& panels)
{
    auto space = monitor;
    const auto reduceTo = [&](juce::Rectangle<int> smaller)
    {
        // Ignore implausible values. Real panels leave more than five sixths of the monitor.
        if (6 * smaller.getWidth() > 5 * monitor.getWidth() && 6 * smaller.getHeight() > 5 * monitor.getHeight())
            space = smaller;
    };
    if (panels.reservedAreas.empty())
        reduceTo(monitor.getIntersection(panels.workArea));
    for (const auto& panel : panels.reservedAreas)
    {
        const auto covered = space.getIntersection(panel);
        if (covered.isEmpty())
            continue;
        if (covered.getWidth() > covered.getHeight())
            reduceTo(covered.getCentreY() < monitor.getCentreY() ? space.withTop(covered.getBottom())
                                                                 : space.withBottom(covered.getY()));
        else
            reduceTo(covered.getCentreX() < monitor.getCentreX() ? space.withLeft(covered.getRight())
                                                                 : space.withRight(covered.getX()));
    }
    return space;
}

} // namespace Sampler

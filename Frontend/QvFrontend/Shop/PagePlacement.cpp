/*
 * Works out where the web page's window goes, how far it is zoomed and which parts of it are cut
 * out, all in physical pixels of the editor's window.
 */
#include "QvFrontend/Shop/PagePlacement.h"

#include "QvFrontend/Toolkit/Widgets/Visibility.h"

namespace Sampler
{
namespace
{

juce::Rectangle<int> getPhysicalBounds(const juce::Component& component)
{
    // Needs a peer, so placeOver() first checks that the component is visible in a window.
    const auto& peer = *component.getPeer();
    return (peer.getAreaCoveredBy(component).toDouble() * peer.getPlatformScaleFactor()).toNearestIntEdges();
}

browser::Area toArea(juce::Rectangle<int> bounds)
{
    return {bounds.getX(), bounds.getY(), bounds.getWidth(), bounds.getHeight()};
}

// Climbs from the component to the top of the window. At each level, siblings with a higher index
// are drawn later and so lie in front.
std::vector<browser::Area> findHoles(const juce::Component& component)
{
    const auto bounds = getPhysicalBounds(component);
    std::vector<browser::Area> holes;
    for (const auto* child = &component; const auto* parent = child->getParentComponent(); child = parent)
        for (int index = parent->getIndexOfChildComponent(child) + 1; index < parent->getNumChildComponents(); ++index)
        {
            const auto& inFront = *parent->getChildComponent(index);
            if (const auto covered = getPhysicalBounds(inFront); inFront.isVisible() && covered.intersects(bounds))
                holes.push_back(toArea(covered));
        }
    return holes;
}

} // namespace

browser::Place placeOver(const juce::Component& component)
{
    // The check for empty bounds also prevents a division by zero in the zoom factor.
    if (!isVisibleInWindow(component) || component.getBounds().isEmpty() ||
        component.isCurrentlyBlockedByAnotherModalComponent())
        return {};

    // For example, 800 logical pixels that cover 1201 physical ones give 150.125 percent, which
    // becomes a zoom of 1.5.
    const auto bounds = getPhysicalBounds(component);
    // Round the zoom factor to a whole percentage. Otherwise, it would change slightly whenever the window is resized.
    const auto zoom = std::round(100.0 * bounds.getWidth() / component.getWidth()) / 100;
    return {.isVisible = true, .bounds = toArea(bounds), .zoom = zoom, .holes = findHoles(component)};
}

} // namespace Sampler

/*
 * Works out the visibility again at each event and reports it only if it differs from the last
 * result.
 */
#include "QvFrontend/Toolkit/Widgets/Visibility.h"

namespace Sampler
{

bool isVisibleInWindow(const juce::Component& component)
{
    const auto* parent = component.getParentComponent();
    // Climbs to the topmost component, which must be on the desktop. One hidden ancestor is enough
    // for false.
    return component.isVisible() && (parent != nullptr ? isVisibleInWindow(*parent) : component.isOnDesktop());
}

VisibilityWatcher::VisibilityWatcher(juce::Component& watched, std::function<void(bool)> onChanged)
    : ComponentMovementWatcher(&watched), callback(std::move(onChanged))
{
}

VisibilityWatcher::VisibilityWatcher(juce::Component& watched, juce::Timer& timer, int intervalMilliseconds)
    : VisibilityWatcher(watched, [&timer, intervalMilliseconds](bool isVisible)
                        { isVisible ? timer.startTimer(intervalMilliseconds) : timer.stopTimer(); })
{
    // A component that is already visible sends no event, so check once now to start the timer.
    componentVisibilityChanged(watched);
}

void VisibilityWatcher::componentVisibilityChanged(juce::Component&)
{
    const bool isVisible = isVisibleInWindow(*getComponent());
    // Stores the new state before the call, so that an event during the callback is compared with
    // it.
    if (std::exchange(wasVisible, isVisible) != isVisible)
        callback(isVisible);
}

} // namespace Sampler

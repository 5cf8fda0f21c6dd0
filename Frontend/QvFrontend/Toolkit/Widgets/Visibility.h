// Checks and watches whether a component is visible, so that hidden components don't do unnecessary work.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Like Component::isShowing(), but also returns true if the window is minimised. To find out about minimised windows,
/// isShowing() has to ask the X server, which is slow.
bool isVisibleInWindow(const juce::Component& component);

/// Calls a function whenever the result of isVisibleInWindow() changes. Create the watcher while the component is
/// hidden, because this is the state that the watcher expects at first.
class VisibilityWatcher : private juce::ComponentMovementWatcher
{
public:
    VisibilityWatcher(juce::Component& watched, std::function<void(bool isVisible)> onChanged);
    /// Runs the timer only while the component is visible.
    VisibilityWatcher(juce::Component& watched, juce::Timer& timer, int intervalMilliseconds);

private:
    using ComponentMovementWatcher::componentMovedOrResized;
    void componentMovedOrResized(bool, bool) override {}
    void componentPeerChanged() override {}
    void componentVisibilityChanged() override {}
    void componentVisibilityChanged(juce::Component&) override;

    const std::function<void(bool)> callback;
    bool wasVisible = false;
};

} // namespace Sampler

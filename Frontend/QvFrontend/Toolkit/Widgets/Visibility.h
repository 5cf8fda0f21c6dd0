// Whether a component is on show, so that a hidden one does no work.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// As Component::isShowing(), but also in a minimised window: that would be a question to the X server.
bool isVisibleInWindow(const juce::Component& component);

/// Tells each change of isVisibleInWindow(). Make it while the component is still hidden.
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

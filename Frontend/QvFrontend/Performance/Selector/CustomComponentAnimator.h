// Moves components and changes their opacity.

#pragma once

#include "QvFrontend/Performance/Selector/CustomAnimationTask.h"

namespace Sampler
{

/// Sends a change message when an animation starts or ends.
class CustomComponentAnimator : public juce::ChangeBroadcaster, public juce::Timer
{
public:
    int timerIntervalMs = 50;

    /// If an animation of this component is already running, the new one replaces it. CustomAnimationTask::reset()
    /// explains the parameters.
    void animateComponent(juce::Component* component, juce::Rectangle<int> finalBounds, float finalAlpha,
                          int milliseconds, bool useProxy, double startSpeed, double endSpeed);
    /// Stops the animation, but doesn't move the component to its new position. If `useProxy` was true, the animation
    /// has hidden the component, and it stays hidden.
    void cancelAnimation(const juce::Component& component);
    void cancelAllAnimations(bool moveToFinalPlaces);
    bool isAnimating() const { return !tasks.empty(); }

    void advance(int milliseconds);
    void timerCallback() override;

private:
    /// Returns weak references, because each step of an animation can trigger callbacks that cancel other animations.
    std::vector<juce::WeakReference<CustomAnimationTask>> listTasks() const;
    CustomAnimationTask* findTask(const juce::Component& component) const;
    void remove(const CustomAnimationTask* task);

    std::vector<std::unique_ptr<CustomAnimationTask>> tasks;
    juce::uint32 lastTickTime = 0;
};

} // namespace Sampler

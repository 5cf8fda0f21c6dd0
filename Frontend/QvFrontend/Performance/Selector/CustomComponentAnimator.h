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

    /// If the component is already moving, it starts a new animation from its current position.
    /// CustomAnimationTask::reset() explains the parameters.
    void animateComponent(juce::Component* component, juce::Rectangle<int> finalBounds, float finalAlpha,
                          int milliseconds, bool useProxy, double startSpeed, double endSpeed);
    /// Stops the animation, and leaves the component where it is. If `useProxy` was true when the animation began, the
    /// component stays hidden.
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

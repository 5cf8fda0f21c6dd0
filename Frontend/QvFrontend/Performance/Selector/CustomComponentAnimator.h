// Moves and fades components, with a timer whose period its owner chooses.

#pragma once

#include "QvFrontend/Performance/Selector/CustomAnimationTask.h"

namespace Sampler
{

/// It sends a change message when a task begins or ends.
class CustomComponentAnimator : public juce::ChangeBroadcaster, public juce::Timer
{
public:
    int timerIntervalMs = 50;

    /// A component that is on its way starts again. See CustomAnimationTask::reset().
    void animateComponent(juce::Component* component, juce::Rectangle<int> finalBounds, float finalAlpha,
                          int milliseconds, bool useProxy, double startSpeed, double endSpeed);
    /// Leaves the component as it is, which after a proxy is hidden.
    void cancelAnimation(const juce::Component& component);
    void cancelAllAnimations(bool moveToFinalPlaces);
    bool isAnimating() const { return !tasks.empty(); }

    /// One step of all tasks.
    void advance(int milliseconds);
    void timerCallback() override;

private:
    /// A step may cancel any of them.
    std::vector<juce::WeakReference<CustomAnimationTask>> listTasks() const;
    CustomAnimationTask* findTask(const juce::Component& component) const;
    void remove(const CustomAnimationTask* task);

    std::vector<std::unique_ptr<CustomAnimationTask>> tasks;
    juce::uint32 lastTickTime = 0;
};

} // namespace Sampler

// The movement and fade of one component.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class CustomAnimationTask
{
public:
    explicit CustomAnimationTask(juce::Component& animated);
    ~CustomAnimationTask();

    bool animates(const juce::Component& other) const { return component == &other; }

    /// Starts from where the component is. With a proxy, a picture of it moves while it waits there, hidden. Speeds of
    /// 0 ease in and out, and 1 and 1 are linear.
    void reset(juce::Rectangle<int> finalBounds, float finalAlpha, int milliseconds, bool useProxy, double startSpeed,
               double endSpeed);
    /// True while it is still on its way. A callback of the component may delete the task.
    bool useTimeslice(int milliseconds);
    /// After a proxy, the component shows unless it has faded out.
    void moveToFinalDestination();

private:
    class ProxyComponent;

    double getDistanceAt(double time) const;
    /// By that part of the way that is left. False when nothing remains to be done.
    bool approach(juce::Component& target, double part);

    const juce::WeakReference<juce::Component> component;
    std::unique_ptr<ProxyComponent> proxy;
    juce::Rectangle<int> destination;
    float destinationAlpha = 1;
    int elapsedTime = 0, totalTime = 1;
    double firstSpeed = 0, middleSpeed = 0, lastSpeed = 0, lastProgress = 0;
    juce::Rectangle<double> bounds;
    double alpha = 1;
    bool isMoving = false, isChangingAlpha = false;

    JUCE_DECLARE_WEAK_REFERENCEABLE(CustomAnimationTask)
};

} // namespace Sampler

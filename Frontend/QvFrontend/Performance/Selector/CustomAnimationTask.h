// Moves one component to a new position, and changes its opacity.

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

    /// Starts the animation at the component's current position. If `useProxy` is true, an image of the component
    /// moves, and the component itself stays hidden until the animation ends.
    ///
    /// If `startSpeed` is 0, the movement starts slowly. If `endSpeed` is 0, it ends slowly. If both are 1, the speed
    /// is constant.
    void reset(juce::Rectangle<int> finalBounds, float finalAlpha, int milliseconds, bool useProxy, double startSpeed,
               double endSpeed);
    /// Advances the animation by this amount of time. Returns false if the animation has ended. This call can trigger
    /// callbacks of the component, which may delete this object.
    bool useTimeslice(int milliseconds);
    /// Moves the component to its new position immediately. If it was hidden during the animation, shows it again,
    /// unless its new opacity is 0.
    void moveToFinalDestination();

private:
    class ProxyComponent;

    double getDistanceAt(double time) const;
    /// Moves the component by this fraction of the remaining distance. Returns false if the animation has ended.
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

// For tests: counts repaints, for example to check that an idle page doesn't cause any.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace test
{

/// Counts how often a component and its visible children request a repaint. To do this, the counter replaces the cached
/// image of the component.
class RepaintCounter
{
public:
    explicit RepaintCounter(juce::Component& watched);
    ~RepaintCounter();

    int count = 0;
    /// The smallest rectangle that contains all requested areas.
    juce::Rectangle<int> area;

private:
    class Probe;
    juce::Component::SafePointer<juce::Component> component;
};

} // namespace test

// For tests: shows that an idle page repaints nothing.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace test
{

/// Counts how often the component, or anything visible in it, asks to be repainted. It takes the place of the
/// component's cached image.
class RepaintCounter
{
public:
    explicit RepaintCounter(juce::Component& watched);
    ~RepaintCounter();

    int count = 0;
    /// Encloses all that was asked for.
    juce::Rectangle<int> area;

private:
    class Probe;
    juce::Component::SafePointer<juce::Component> component;
};

} // namespace test

// Recognises double clicks more reliably than JUCE.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// JUCE only compares the time and the place of clicks. So it reports a double click even if the first click scrolls
/// the page, and the second one hits another component that is now under the pointer. It also reports double clicks for
/// the third and the fourth of several quick clicks. This class counts the clicks of each component separately.
class DoubleClickDetector
{
public:
    /// Call this in mouseDown().
    void press(const juce::MouseEvent& event)
    {
        const auto limit = juce::RelativeTime::milliseconds(juce::MouseEvent::getDoubleClickTimeout());
        const bool followsOwn =
            event.getNumberOfClicks() > 1 && pressed == event.eventComponent && event.eventTime - pressTime <= limit;
        count = followsOwn ? count + 1 : 1;
        pressed = event.eventComponent;
        pressTime = event.eventTime;
    }

    /// Returns true if the last press was the second of a double click.
    bool isComplete() const { return count == 2; }

private:
    juce::WeakReference<juce::Component> pressed;
    juce::Time pressTime;
    int count = 0;
};

} // namespace Sampler

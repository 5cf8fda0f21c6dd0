// Tells a double click on one thing from quick clicks on what lay in the same place one after the other.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// JUCE counts clicks by their place and time alone. So one that has scrolled the page counts together with those on
/// what it has brought under the pointer. It also takes the third click for a double click, and the fourth.
class OwnDoubleClick
{
public:
    /// For every press that the thing hears.
    void press(const juce::MouseEvent& event)
    {
        const auto limit = juce::RelativeTime::milliseconds(juce::MouseEvent::getDoubleClickTimeout());
        const bool followsOwn =
            event.getNumberOfClicks() > 1 && pressed == event.eventComponent && event.eventTime - pressTime <= limit;
        count = followsOwn ? count + 1 : 1;
        pressed = event.eventComponent;
        pressTime = event.eventTime;
    }

    /// When mouseDoubleClick() is called.
    bool isComplete() const { return count == 2; }

private:
    juce::WeakReference<juce::Component> pressed;
    juce::Time pressTime;
    int count = 0;
};

} // namespace Sampler

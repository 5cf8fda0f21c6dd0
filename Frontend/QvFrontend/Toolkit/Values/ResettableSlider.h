// A slider that the user can reset to a fixed value with a Ctrl-click.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// After a Ctrl-click, the slider ignores the mouse until the button is released. Otherwise a movement of one pixel
/// would change the value again.
class ResettableSlider : public juce::Slider
{
public:
    ResettableSlider(SliderStyle style, double valueAfterReset) : Slider(style, NoTextBox), resetValue(valueAfterReset)
    {
    }

    void mouseDown(const juce::MouseEvent& event) override
    {
        isResetting = event.mods.isCommandDown() && isEnabled();
        if (isResetting)
            reset(resetValue);
        else
            Slider::mouseDown(event);
    }

    void mouseDrag(const juce::MouseEvent& event) override
    {
        if (!isResetting)
            Slider::mouseDrag(event);
    }

    void mouseUp(const juce::MouseEvent& event) override
    {
        if (!isResetting)
            Slider::mouseUp(event);
    }

protected:
    virtual void reset(double value) { setValue(value, juce::sendNotificationAsync); }

private:
    const double resetValue;
    bool isResetting = false;
};

} // namespace Sampler

// A button with round ends for pages with a dark background. The button is light while it is on.

#pragma once

#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"

namespace Sampler
{

/// The button is on when it is created.
class SwitchButton : public QvRoundedCornerButton
{
public:
    explicit SwitchButton(const juce::String& text) : SwitchButton(text, text) {}

    SwitchButton(const juce::String& name, const juce::String& text)
        : QvRoundedCornerButton(name, text, false, 12, 0, false)
    {
    }
};

} // namespace Sampler

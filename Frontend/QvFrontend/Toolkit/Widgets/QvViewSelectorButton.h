// A flat text button that selects one of several views. It has a rounded outline while it is on.

#pragma once

#include "QvFrontend/Toolkit/Widgets/TogglingButton.h"

namespace Sampler
{

class QvViewSelectorButtonLookAndFeel : public QvLookAndFeel
{
public:
    void drawButtonBackground(juce::Graphics&, juce::Button&, const juce::Colour&, bool isHighlighted,
                              bool isDown) override;
    void drawButtonText(juce::Graphics&, juce::TextButton&, bool isHighlighted, bool isDown) override;
};

class QvViewSelectorButton : public TogglingButton<QvViewSelectorButton, QvViewSelectorButtonLookAndFeel>
{
public:
    QvViewSelectorButton(const juce::String& name, const juce::String& text);
    QvViewSelectorButton(const juce::String& name, ClickCallback callback);
};

} // namespace Sampler

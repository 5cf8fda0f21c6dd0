// A dark button for dialogs with a light background.

#pragma once

#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"

namespace Sampler
{

class DialogButton : public QvRoundedCornerButton
{
public:
    explicit DialogButton(const juce::String& text) : DialogButton(text, text) {}

    DialogButton(const juce::String& name, const juce::String& text)
        : QvRoundedCornerButton(name, text, false, 11, 0, true)
    {
        setClickingTogglesState(false);
    }
};

} // namespace Sampler

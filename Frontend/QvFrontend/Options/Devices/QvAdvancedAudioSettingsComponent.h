// The ground of the window behind "Config": its headings and "Close". The settings panel puts its widgets on it.

#pragma once

#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"

namespace Sampler
{

class QvAdvancedAudioSettingsComponent : public juce::Component
{
public:
    QvAdvancedAudioSettingsComponent();

    void paint(juce::Graphics& g) override;

    QvRoundedCornerButton closeButton{"Close", "Close", false, 11, 0, true};
    /// Which of the channel lists get a heading.
    bool hasInputs = false, hasOutputs = false;
};

} // namespace Sampler

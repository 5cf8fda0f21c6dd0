// The ground of the window behind "Config": its headings and "Close". The settings panel puts its widgets on it.

#pragma once

#include "QvFrontend/Toolkit/Widgets/DialogButton.h"

namespace Sampler
{

class QvAdvancedAudioSettingsComponent : public juce::Component
{
public:
    QvAdvancedAudioSettingsComponent();

    void paint(juce::Graphics& g) override;

    DialogButton closeButton{"Close"};
    /// Which of the channel lists get a heading.
    bool hasInputs = false, hasOutputs = false;
};

} // namespace Sampler

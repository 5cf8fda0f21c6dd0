// The background of the advanced audio settings, with the headings and the "Close" button. QvAudioDeviceSettingsPanel
// adds the other widgets to it.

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
    /// Set these to true if there is a list of input channels or output channels. The list then gets a heading.
    bool hasInputs = false, hasOutputs = false;
};

} // namespace Sampler

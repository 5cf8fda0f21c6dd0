// The mixer strip of an effect bus.

#pragma once

#include "QvFrontend/Mixer/Strips/MixerStrip.h"

namespace Sampler
{

class QvMixerFXItem : public MixerStrip
{
public:
    class QvMixerFXConvolutionComponent : public juce::Component
    {
        const juce::SharedResourcePointer<StripLooks> looks;

    public:
        QvMixerFXConvolutionComponent();

        void resized() override { impulseResponseComboBox.setSize(getWidth(), 20); }

        QvComboBox impulseResponseComboBox{"IR Combobox"};
    };

    explicit QvMixerFXItem(const juce::String& name = {}, juce::Colour colour = juce::Colours::black);

    void setBypassedBySolo(bool bypassed);
    /// Sets the panel that contains the parameters of the effect, and deletes the old panel. If `panel` is null, the
    /// strip has no panel.
    void setParameterPanel(std::unique_ptr<juce::Component> panel);
    juce::Component* getParameterPanel() const { return fxParameterPanel.get(); }

    void resized() override;
    void paint(juce::Graphics&) override;

    juce::TextButton bypassButton{"M"};
    QvComboBox fxTypeComboBox{"FXType"};
    /// Lists the effect buses to which this strip could send its signal. The box is never visible, because the player
    /// can't send signals from one effect bus to another yet.
    QvComboBox sendOutputComboBox{"SendOutput"};
    std::array<juce::Slider, 3> genericKnobs;

private:
    std::unique_ptr<juce::Component> fxParameterPanel;
};

} // namespace Sampler

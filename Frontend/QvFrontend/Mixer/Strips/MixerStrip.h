// What a channel strip and an effect strip share.

#pragma once

#include "QvFrontend/Mixer/Strips/StripLooks.h"
#include "QvFrontend/Mixer/Strips/StripSliders.h"
#include "QvFrontend/Toolkit/Values/QvSmallLevelMeter.h"
#include "QvFrontend/Toolkit/Widgets/Backgrounds.h"
#include "QvFrontend/Toolkit/Widgets/QvComboBox.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

/// It knows no model: a controller listens to its widgets, fills them, and hides those that it doesn't use.
class MixerStrip : public juce::Component
{
protected:
    // First, so that they outlive the widgets.
    const juce::SharedResourcePointer<StripLooks> looks;

public:
    static constexpr int naturalWidth = 72;

    /// In up to two lines on the name plate.
    void setItemName(const juce::String& name);
    /// Of the name plate and the fader's track. It shows at full strength.
    void setItemColour(juce::Colour colour);
    /// Off dims that colour.
    void setItemColourState(bool on);
    /// The fader glides to that position, from 0 to 1.
    void setVolume(double position) { volumeSlider.glideTo(position); }

    void paint(juce::Graphics&) override;
    void paintOverChildren(juce::Graphics&) override;

    BalanceSlider balanceSlider;
    juce::TextButton soloButton{"S"};
    QvSmallLevelMeter levelMeter;
    Fader volumeSlider;
    juce::TextButton unwrapButton;
    QvLabel nameLabel;
    QvComboBox outputComboBox{"Output"};

protected:
    using Items = juce::Array<juce::FlexItem>;

    MixerStrip(const juce::String& name, juce::Colour colour);

    void addSwitch(juce::TextButton& button);
    void addChoice(QvComboBox& box);

    static juce::FlexItem gap(float height) { return juce::FlexItem().withHeight(height); }
    static juce::FlexItem centred(juce::Component& widget, float width, float height);
    /// From the top: `head`, balance, solo beside `secondSwitch`, `fader`, name and output.
    void layOut(const Items& head, juce::Component& secondSwitch, const Items& fader);

private:
    void showColour(juce::Colour colour);

    QvColouredComponent verticalSeparator, horizontalSeparator;
    juce::String itemName;
    juce::Colour itemColour;
};

} // namespace Sampler

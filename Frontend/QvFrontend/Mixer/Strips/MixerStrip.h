// The base class of all mixer strips.

#pragma once

#include "QvFrontend/Mixer/Strips/StripLooks.h"
#include "QvFrontend/Mixer/Strips/StripSliders.h"
#include "QvFrontend/Toolkit/Values/QvSmallLevelMeter.h"
#include "QvFrontend/Toolkit/Widgets/Backgrounds.h"
#include "QvFrontend/Toolkit/Widgets/QvComboBox.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

/// A strip doesn't refer to any model. Its controller fills the widgets, listens to them, and hides those that it
/// doesn't need.
class MixerStrip : public juce::Component
{
protected:
    // Declared first, because the widgets use these looks until they are destroyed.
    const juce::SharedResourcePointer<StripLooks> looks;

public:
    static constexpr int naturalWidth = 72;

    /// Shows the name in up to two lines on the name plate.
    void setItemName(const juce::String& name);
    /// Sets the colour of the name plate and of the fader's track. Call setItemColourState() afterwards if the colour
    /// should be dimmed.
    void setItemColour(juce::Colour colour);
    /// Dims the colour if `on` is false.
    void setItemColourState(bool on);
    /// Moves the fader smoothly to a position between 0 and 1.
    void setVolume(double position) { volumeSlider.animateTo(position); }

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
    /// Arranges the widgets from top to bottom: `head`, the balance slider, the solo button with `secondSwitch` beside
    /// it, `fader`, the name and the output.
    void layOut(const Items& head, juce::Component& secondSwitch, const Items& fader);

private:
    void showColour(juce::Colour colour);

    QvColouredComponent verticalSeparator, horizontalSeparator;
    juce::String itemName;
    juce::Colour itemColour;
};

} // namespace Sampler

// The on-screen keyboard: two octave arrows and two wheels on the left, and the range bar above the keys.

#pragma once

#include "QvFrontend/Keyboard/QvWheel.h"

namespace Sampler
{

class QvKeyboardComponent;
class QvKeyboardScrollBar;
class SamplerMidiKeyboardState;

/// Scrolls the keys by an octave.
class QvArrowButton : public juce::DrawableButton
{
public:
    explicit QvArrowButton(bool isLeft);
};

/// Pages make it 117 pixels high, and at most 1190 wide.
class QvMidiKeyboardComponent : public juce::Component, private juce::ChangeListener
{
public:
    QvMidiKeyboardComponent();
    ~QvMidiKeyboardComponent() override;

    /// Makes the keys and the range bar. The state outlives the panel.
    void initializeKeyboardComponent(SamplerMidiKeyboardState& state);

    void paint(juce::Graphics& g) override;
    void resized() override;
    /// The page behind it doesn't scroll.
    void mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails&) override {}

    QvArrowButton leftArrow{true}, rightArrow{false};
    QvWheel pitchWheel{"PitchWheel", true};
    QvWheel modWheel{"ModWheel", false};
    std::unique_ptr<QvKeyboardComponent> keys;
    std::unique_ptr<QvKeyboardScrollBar> rangeBar;

private:
    void scrollBy(int notes);
    /// The keys have scrolled.
    void changeListenerCallback(juce::ChangeBroadcaster*) override;
};

} // namespace Sampler

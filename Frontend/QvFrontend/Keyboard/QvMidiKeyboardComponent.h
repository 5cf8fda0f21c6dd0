// The on-screen keyboard: two octave arrows and two wheels on the left, and the range bar above the keys.

#pragma once

#include "QvFrontend/Keyboard/QvWheel.h"

namespace Sampler
{

class QvKeyboardComponent;
class QvKeyboardScrollBar;
class SamplerMidiKeyboardState;

/// A button that scrolls the keys by one octave.
class QvArrowButton : public juce::DrawableButton
{
public:
    explicit QvArrowButton(bool isLeft);
};

/// The layout is made for a height of 117 pixels and a width of up to 1190 pixels.
class QvMidiKeyboardComponent : public juce::Component, private juce::ChangeListener
{
public:
    QvMidiKeyboardComponent();
    ~QvMidiKeyboardComponent() override;

    /// Creates the keys and the range bar. `state` must outlive this component.
    void initializeKeyboardComponent(SamplerMidiKeyboardState& state);

    void paint(juce::Graphics& g) override;
    void resized() override;
    /// Does nothing, so that the page behind the keyboard doesn't scroll.
    void mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails&) override {}

    QvArrowButton leftArrow{true}, rightArrow{false};
    QvWheel pitchWheel{"PitchWheel", true};
    QvWheel modWheel{"ModWheel", false};
    std::unique_ptr<QvKeyboardComponent> keys;
    std::unique_ptr<QvKeyboardScrollBar> rangeBar;

private:
    void scrollBy(int notes);
    /// Called when the keys have scrolled.
    void changeListenerCallback(juce::ChangeBroadcaster*) override;
};

} // namespace Sampler

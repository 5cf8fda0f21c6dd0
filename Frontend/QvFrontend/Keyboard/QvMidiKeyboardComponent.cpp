#include "QvFrontend/Keyboard/QvMidiKeyboardComponent.h"

#include "QvFrontend/Keyboard/QvKeyboardComponent.h"
#include "QvFrontend/Keyboard/QvKeyboardScrollBar.h"
#include "QvFrontend/Toolkit/Images/Assets.h"

namespace Sampler
{

QvMidiKeyboardComponent::QvMidiKeyboardComponent() : Component("MidiKeyboardComponent")
{
    const auto addArrow = [this](juce::DrawableButton& button, Asset image, int x, int notes)
    {
        button.setImages(Assets::createDrawable(image, juce::Colour(0xffe7e7e7)).get());
        button.setBounds(x, 6, 17, 16);
        button.onClick = [this, notes] { scrollBy(notes); };
        addAndMakeVisible(button);
    };
    addArrow(leftArrow, Asset::keyboard_scroll_left_arrow, 4, -12);
    addArrow(rightArrow, Asset::keyboard_scroll_right_arrow, 23, 12);

    pitchWheel.setBounds(6, 41, 8, 70);
    modWheel.setBounds(30, 41, 8, 70);
    addAndMakeVisible(pitchWheel);
    addAndMakeVisible(modWheel);
    setOpaque(true);
}

QvMidiKeyboardComponent::~QvMidiKeyboardComponent() = default;

void QvMidiKeyboardComponent::initializeKeyboardComponent(SamplerMidiKeyboardState& state)
{
    rangeBar.reset();
    keys = std::make_unique<QvKeyboardComponent>(state);
    rangeBar = std::make_unique<QvKeyboardScrollBar>(*keys);
    addAndMakeVisible(*keys);
    addAndMakeVisible(*rangeBar);
    keys->setLowestVisibleKey(0);
    keys->addChangeListener(this);
    resized();
}

void QvMidiKeyboardComponent::paint(juce::Graphics& g)
{
    g.fillAll(QvLookAndFeel::getQvColour(QvColours::darkPanel));
}

void QvMidiKeyboardComponent::resized()
{
    if (keys == nullptr)
        return;
    auto area = getLocalBounds().withTrimmedLeft(51);
    keys->setBounds(area.removeFromBottom(86));
    rangeBar->setBounds(area);
    rangeBar->resized();

    const bool needsArrows = keys->getWidth() < 1110;
    leftArrow.setVisible(needsArrows);
    rightArrow.setVisible(needsArrows);
}

void QvMidiKeyboardComponent::scrollBy(int notes)
{
    if (keys != nullptr)
        keys->setLowestVisibleKey(keys->getLowestVisibleKey() + notes);
}

void QvMidiKeyboardComponent::changeListenerCallback(juce::ChangeBroadcaster*)
{
    rangeBar->resized();
}

} // namespace Sampler

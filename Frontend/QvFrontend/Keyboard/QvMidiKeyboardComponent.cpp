#include "QvFrontend/Keyboard/QvMidiKeyboardComponent.h"

#include "QvFrontend/Keyboard/QvKeyboardComponent.h"
#include "QvFrontend/Keyboard/QvKeyboardScrollBar.h"
#include "QvFrontend/Toolkit/Images/Assets.h"

namespace Sampler
{

QvArrowButton::QvArrowButton(bool isLeft)
    : DrawableButton(isLeft ? "ScrollKeyboardLeft" : "ScrollKeyboardRight", ImageFitted)
{
    const auto arrow = isLeft ? Asset::keyboard_scroll_left_arrow : Asset::keyboard_scroll_right_arrow;
    setImages(Assets::createDrawable(arrow, juce::Colour(0xffe7e7e7)).get());
}

QvMidiKeyboardComponent::QvMidiKeyboardComponent() : Component("MidiKeyboardComponent")
{
    leftArrow.onClick = [this] { scrollBy(-12); };
    rightArrow.onClick = [this] { scrollBy(12); };

    leftArrow.setBounds(4, 6, 17, 16);
    rightArrow.setBounds(23, 6, 17, 16);
    pitchWheel.setBounds(6, 41, 8, 70);
    modWheel.setBounds(30, 41, 8, 70);
    for (auto* child : std::initializer_list<Component*>{&leftArrow, &rightArrow, &pitchWheel, &modWheel})
        addAndMakeVisible(child);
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

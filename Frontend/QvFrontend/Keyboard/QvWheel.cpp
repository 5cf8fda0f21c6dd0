#include "QvFrontend/Keyboard/QvWheel.h"

#include "QvFrontend/Toolkit/Images/Assets.h"

namespace Sampler
{

namespace
{

constexpr int highestValue = 127;
constexpr double restValue = 64.0;

} // namespace

QvWheel::QvWheel(const juce::String& name, bool springReturn)
    : SelfStyled(RotaryHorizontalVerticalDrag, NoTextBox),
      hasSpring(springReturn),
      filmStrip(Assets::getImage(Asset::wheel)),
      overlay(Assets::createDrawable(Asset::qv_wheeloverlay))
{
    setName(name);
    setRange(0.0, highestValue, 1.0);
    if (hasSpring)
        setValue(restValue, juce::dontSendNotification);
}

void QvWheel::mouseDown(const juce::MouseEvent& event)
{
    auto* const window = getTopLevelComponent();
    const int wayToEdge = window->getHeight() - 1 - event.getEventRelativeTo(window).y;
    dragDistanceDown =
        std::clamp(static_cast<int>(wayToEdge * highestValue / std::max(getValue(), 1.0)), 1, dragDistanceUp);
    SelfStyled::mouseDown(event);
}

void QvWheel::mouseDrag(const juce::MouseEvent& event)
{
    const bool isDownwards = event.getDistanceFromDragStartX() < event.getDistanceFromDragStartY();
    setMouseDragSensitivity(isDownwards ? dragDistanceDown : dragDistanceUp);
    SelfStyled::mouseDrag(event);
}

void QvWheel::stoppedDragging()
{
    // Notify the listeners synchronously. If the notification was delayed, the model could first set the wheel back to
    // the last pitch bend, and the listener would then send this old value.
    if (hasSpring)
        setValue(restValue, juce::sendNotificationSync);
}

void QvWheel::drawRotarySlider(juce::Graphics& g, int, int, int, int, float, float, float, juce::Slider&)
{
    const int frameHeight = filmStrip.getHeight() / (highestValue + 1);
    const int frame = highestValue - static_cast<int>(getValue());
    g.fillAll(getQvColour(QvColours::window));
    g.drawImage(filmStrip, 0, 0, getWidth(), getHeight(), 0, frame * frameHeight, filmStrip.getWidth(), frameHeight);
    overlay->drawWithin(g, getLocalBounds().toFloat(), juce::RectanglePlacement::stretchToFit, 1.0f);
}

} // namespace Sampler

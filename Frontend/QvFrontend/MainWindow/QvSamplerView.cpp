#include "QvFrontend/MainWindow/QvSamplerView.h"

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{
namespace
{

constexpr int margin = 16;
constexpr int whiteKeyCount = 75;

} // namespace

QvSamplerView::QvSamplerView()
{
    title.setFont(26.0f);
    status.setJustificationType(juce::Justification::centredRight);
    status.setColour(juce::Label::textColourId, QvLookAndFeel::getQvColour(QvColours::text));
    message.setColour(juce::Label::textColourId, QvLookAndFeel::getQvStyleSheetColour(QvStyleSheetColors::amber));
    instrumentsViewport.setViewedComponent(&instruments, false);
    instrumentsViewport.setScrollBarsShown(true, false);
    keyboard.setScrollButtonsVisible(false);
    keyboard.setKeyPressBaseOctave(5);
    keyboard.setExplicitFocusOrder(1);
    setWantsKeyboardFocus(true);

    // The console's CD and LS know the children by these names.
    const std::pair<Component*, const char*> children[] = {
        {&title, "Title"},     {&status, "Status"},     {&instrumentsViewport, "Instruments"},
        {&message, "Message"}, {&keyboard, "Keyboard"},
    };
    for (const auto& [child, name] : children)
    {
        child->setName(name);
        addAndMakeVisible(child);
    }
}

void QvSamplerView::showDevices(juce::AudioDeviceManager& deviceManager)
{
    addAndMakeVisible(devices.emplace(deviceManager, 0, 0, 2, 32, true, false, true, false));
    devices->setName("Devices");
    resized();
}

void QvSamplerView::paint(juce::Graphics& graphics)
{
    graphics.fillAll(QvLookAndFeel::getQvColour(QvColours::window));
}

void QvSamplerView::resized()
{
    auto area = getLocalBounds().reduced(margin);
    auto header = area.removeFromTop(40);
    status.setBounds(header.removeFromRight(header.getWidth() / 2));
    title.setBounds(header);

    keyboard.setBounds(area.removeFromBottom(110));
    keyboard.setKeyWidth(std::max(1.0f, static_cast<float>(keyboard.getWidth()) / whiteKeyCount));
    message.setBounds(area.removeFromBottom(32));

    area.removeFromTop(margin);
    if (devices)
        devices->setBounds(area.removeFromRight(520));
    instrumentsViewport.setBounds(area);
    instruments.setSize(area.getWidth() - instrumentsViewport.getScrollBarThickness(), instruments.getHeight());
}

} // namespace Sampler

#include "QvFrontend/Mixer/QvMixerView.h"

namespace Sampler
{

QvMixerView::QvMixerView() : Component("Mixer")
{
    mixerMainButton.setConnectedEdges(juce::Button::ConnectedOnRight);
    micRemoteButton.setConnectedEdges(juce::Button::ConnectedOnLeft);
    for (auto* button : {&mixerMainButton, &micRemoteButton})
    {
        button->setColour(juce::TextButton::buttonColourId, QvLookAndFeel::getQvColour(QvColours::row));
        addAndMakeVisible(button);
    }
    addChildComponent(instrumentsViewport);
    addChildComponent(micRemotesViewport);
    addChildComponent(micMergeSetupWindow);
}

void QvMixerView::showList(const QvMixerViewport& list)
{
    for (const auto& [button, viewport] :
         {std::pair(&mixerMainButton, &instrumentsViewport), std::pair(&micRemoteButton, &micRemotesViewport)})
    {
        viewport->setVisible(viewport == &list);
        button->setToggleState(viewport == &list, juce::dontSendNotification);
    }
    resized();
}

void QvMixerView::resized()
{
    const auto* const parent = getParentComponent();
    const auto centre = (parent != nullptr ? parent->getBounds() : getLocalBounds()).getCentre();
    micMergeSetupWindow.setBounds(centre.x - 275, centre.y - 200, 450, 200);

    using juce::FlexItem;
    juce::FlexBox buttons, column;
    buttons.items = {FlexItem().withWidth(30), FlexItem(mixerMainButton).withWidth(70),
                     FlexItem(micRemoteButton).withWidth(70)};
    column.flexDirection = juce::FlexBox::Direction::column;
    column.items = {
        FlexItem(instrumentsViewport.isVisible() ? instrumentsViewport : micRemotesViewport).withHeight(525),
        FlexItem().withHeight(24), FlexItem(buttons).withHeight(20)};
    column.performLayout(getLocalBounds());
}

} // namespace Sampler

/*
 * Draws a row as a label on a plain background, which is lighter if the row is selected.
 */
#include "QvFrontend/Download/QvContentVolumeListBoxItemComponent.h"

namespace Sampler
{

QvContentVolumeListBoxItemComponent::QvContentVolumeListBoxItemComponent()
{
    // The second argument covers the label, which would otherwise catch clicks itself.
    setInterceptsMouseClicks(false, false);
    addAndMakeVisible(label);
}

void QvContentVolumeListBoxItemComponent::setContent(bool selected, const juce::String& text)
{
    isSelected = selected;
    label.setText(text, juce::dontSendNotification);
    repaint();
}

void QvContentVolumeListBoxItemComponent::paint(juce::Graphics& graphics)
{
    graphics.fillAll(juce::Colour(isSelected ? 0xff666666 : 0xff3b3b3b));
}

} // namespace Sampler

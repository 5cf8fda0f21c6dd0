#include "QvFrontend/Download/QvSuggestedDownloadDialogView.h"

namespace Sampler
{
namespace
{

constexpr auto left = juce::Justification::centredLeft;
constexpr int textLeft = 137, textWidth = 239;

} // namespace

QvSuggestedDownloadDialogView::QvSuggestedDownloadDialogView() : Component("Suggested Downloads Dialog View")
{
    volumeBoxLook.setColour(juce::ComboBox::arrowColourId, juce::Colours::black);
    volumeBoxLook.setColour(juce::ComboBox::textColourId, juce::Colours::black);
    volumeBoxLook.setColour(juce::ComboBox::backgroundColourId, QvLookAndFeel::getQvColour(QvColours::text));
    volumeBoxLook.setSplitterLineColour(QvLookAndFeel::getQvColour(QvColours::light));
    volumeBoxLook.setArrowColour(juce::Colours::black);
    volumeBox.setLookAndFeel(&volumeBoxLook);
    addAndMakeVisible(volumeBox);

    for (auto* button : {&startButton, &cancelButton})
        addAndMakeVisible(button);

    newDirectoryButton.setColour(juce::TextButton::buttonColourId, juce::Colours::transparentBlack);
    newDirectoryButton.setColour(juce::TextButton::textColourOffId, juce::Colours::black);
    plusSign.addLineSegment({25, 273, 25, 279}, 1);
    plusSign.addLineSegment({28, 276, 22, 276}, 1);

    setSize(380, 360);
}

void QvSuggestedDownloadDialogView::resized()
{
    startButton.setBounds(240, 325, 121, 20);
    cancelButton.setBounds(19, 325, 80, 20);
    volumeBox.setBounds(19, 220, 342, 16);
}

void QvSuggestedDownloadDialogView::paint(juce::Graphics& graphics)
{
    graphics.fillAll(QvLookAndFeel::getQvColour(QvColours::light));
    graphics.setColour(juce::Colours::black);
    graphics.setImageResamplingQuality(juce::Graphics::highResamplingQuality);
    graphics.drawImage(collectionThumbnail, {20, 20, 107, 146});

    graphics.setFont(QvLookAndFeel::getQvFont(QvFont::large));
    graphics.drawText(collectionTitle, textLeft, 20, textWidth, 18, left);
    graphics.drawFittedText(instrumentNames, textLeft, 100, textWidth, 66, left, 3);

    graphics.setFont(QvLookAndFeel::getQvFont(QvFont::normal));
    graphics.drawText(collectionSubtitle, textLeft, 40, textWidth, 10, left);
    graphics.drawText(studioAndCity, textLeft, collectionSubtitle.isEmpty() ? 40 : 55, textWidth, 10, left);
    drawDestination(graphics);
}

void QvSuggestedDownloadDialogView::drawDestination(juce::Graphics& graphics) const
{
    if (installedDirectories.isEmpty() && !volumeBox.isVisible())
        return;

    graphics.drawText("Download Destination:", 19, 202, textWidth, 10, left);
    // Use up to four lines. A single line would cut off the end of a long path, which is the part that matters to the
    // user.
    if (!volumeBox.isVisible())
        graphics.drawFittedText(installedDirectories, volumeBox.getBounds().withHeight(96),
                                juce::Justification::topLeft, 4, 1);
}

} // namespace Sampler

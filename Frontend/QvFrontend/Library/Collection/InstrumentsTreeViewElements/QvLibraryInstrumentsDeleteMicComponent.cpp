#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/QvLibraryInstrumentsDeleteMicComponent.h"

#include "QvFrontend/Toolkit/Look/TextLine.h"

namespace Sampler
{

QvLibraryInstrumentsDeleteMicComponent::QvLibraryInstrumentsDeleteMicComponent(const juce::String& micTitle)
    : question("Sure to delete mic position " + micTitle.toUpperCase() + " ?")
{
    addAndMakeVisible(yesButton);
    addAndMakeVisible(closeButton);
    setSize(std::clamp(QvLookAndFeel::getQvFont(QvFont::large).getStringWidth(question) + 16, 290, 580), 55);
}

void QvLibraryInstrumentsDeleteMicComponent::paint(juce::Graphics& g)
{
    g.fillAll(QvLookAndFeel::getQvColour(QvColours::light));
    drawTextLine(g, question, QvFont::large, juce::Colours::black, {7, 7, getWidth() - 10, 20});
}

void QvLibraryInstrumentsDeleteMicComponent::resized()
{
    yesButton.setBounds(10, 30, 100, 20);
    closeButton.setBounds(getWidth() - 110, 30, 100, 20);
}

} // namespace Sampler

#include "QvFrontend/Options/Devices/QvAdvancedAudioSettingsComponent.h"

#include "QvFrontend/Toolkit/Look/TextLine.h"

namespace Sampler
{

QvAdvancedAudioSettingsComponent::QvAdvancedAudioSettingsComponent()
{
    setSize(480, 340);
    closeButton.setBounds(391, 300, 69, 20);
    addAndMakeVisible(closeButton);
}

void QvAdvancedAudioSettingsComponent::paint(juce::Graphics& g)
{
    g.fillAll(QvLookAndFeel::getQvColour(QvColours::light));

    const auto drawHeading = [&g](const char* text, int x, int y) {
        drawTextLine(g, text, QvFont::large, QvColours::black, {x, y, 210, 15});
    };
    const int left = 20, right = getWidth() - 230;
    drawHeading("Advanced Audio Settings", left, 18);
    if (hasOutputs)
        drawHeading("Output channels:", left, 60);
    if (hasInputs)
        drawHeading("Input channels:", right, 60);
    drawHeading("Sample Rate:", left, 224);
    drawHeading("Buffer Size:", right, 224);
}

} // namespace Sampler

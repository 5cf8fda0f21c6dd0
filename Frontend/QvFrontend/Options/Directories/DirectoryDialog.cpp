#include "QvFrontend/Options/Directories/DirectoryDialog.h"

#include "QvFrontend/Toolkit/Look/TextLine.h"

namespace Sampler
{

DirectoryDialog::DirectoryDialog(juce::String dialogTitle, juce::StringArray explanationLines)
    : title(std::move(dialogTitle)), explanation(std::move(explanationLines))
{
    setSize(width, height);
    cancelButton.setBounds(214, 201, 69, 20);
    okButton.setBounds(294, 201, 69, 20);
    for (auto* button : {&cancelButton, &okButton})
    {
        button->onClick = [this, confirms = button == &okButton] { runAndReport([&] { answer(confirms); }); };
        addAndMakeVisible(button);
    }
}

void DirectoryDialog::paint(juce::Graphics& g)
{
    g.fillAll(QvLookAndFeel::getQvColour(QvColours::light));
    drawHeading(g, title, 19, 18);
    for (int y = 45; const auto& line : explanation)
        drawRemark(g, line, 20, std::exchange(y, y + 13));
}

void DirectoryDialog::drawHeading(juce::Graphics& g, const juce::String& text, int x, int y)
{
    drawTextLine(g, text, QvFont::large, QvColours::black, {x, y, width - x, 15});
}

void DirectoryDialog::drawRemark(juce::Graphics& g, const juce::String& text, int x, int y)
{
    drawTextLine(g, text, QvFont::tiny, QvColours::text, {x, y, width - x, 9});
}

} // namespace Sampler

/*
 * Sets up dialog content of a fixed size. The constructor places the widgets once, so no resized()
 * is needed, while paint() draws the texts directly instead of using labels. The coordinates in
 * both functions belong together.
 */
#include "QvFrontend/ArticulationOptions/Main/QvArticulationMainOptionsTimeStretchComponent.h"

namespace Sampler
{

QvArticulationMainOptionsTimeStretchComponent::QvArticulationMainOptionsTimeStretchComponent()
{
    placementBox.setTextWhenNoChoicesAvailable("(no choices)");
    // The ids count up from 1, so the three choices get 1, 2 and 3.
    placementBox.addItemList(
        {"After the original Articulation,", "Before the original Articulation,", "Replace the original Artiuclation"},
        1);
    // Sits beside the last text in paint(), which ends at x = 135. Move both together.
    placementBox.setBounds(148, 116, 211, 17);
    okButton.setBounds(294, 158, 68, 20);
    addAndMakeVisible(placementBox);
    addAndMakeVisible(okButton);
    initialise(380, 200);
}

void QvArticulationMainOptionsTimeStretchComponent::paint(juce::Graphics& g)
{
    // Each text gets a single line. JUCE squeezes or shortens it if it is too wide.
    const auto draw = [&](const char* text, QvColours colour, QvFont font, juce::Rectangle<int> area)
    {
        g.setColour(QvLookAndFeel::getQvColour(colour));
        g.setFont(QvLookAndFeel::getQvFont(font));
        g.drawFittedText(text, area, juce::Justification::centredLeft, 1);
    };
    g.fillAll(QvLookAndFeel::getQvColour(QvColours::light));
    draw("Time Stretch", QvColours::black, QvFont::large, {19, 15, 145, 15});
    draw("Batch Processing", QvColours::text, QvFont::normal, {20, 42, 297, 9});
    draw("Creates additional sample material", QvColours::widget, QvFont::normal, {20, 67, 297, 9});
    draw("You need enough free disk space for this operation!", QvColours::widget, QvFont::normal, {20, 80, 297, 9});
    draw("Place new articulation:", QvColours::widget, QvFont::normal, {19, 121, 116, 9});
}

} // namespace Sampler

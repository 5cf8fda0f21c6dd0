#include "QvFrontend/Options/Devices/SwitchListBox.h"

#include "Frontend/RunAndReport.h"
#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

SwitchListBox::SwitchListBox(juce::String noItemsText, Colours listColours)
    : noItemsMessage(std::move(noItemsText)), colours(listColours)
{
    setModel(this);
    setOutlineThickness(1);
    // The list must be transparent, because it covers the message that paint() shows if there are no rows.
    setColour(backgroundColourId, juce::Colours::transparentBlack);
    setColour(outlineColourId, juce::Colours::transparentBlack);
}

SwitchListBox::~SwitchListBox()
{
    setModel(nullptr);
}

void SwitchListBox::setRows(std::vector<Row> newRows)
{
    if (newRows == rows)
        return;
    rows = std::move(newRows);
    updateContent();
    repaint();
}

void SwitchListBox::switchRow(int row)
{
    if (juce::isPositiveAndBelow(row, getNumRows()))
        runAndReport([&] { flipEnablement(row); });
}

void SwitchListBox::paint(juce::Graphics& g)
{
    g.fillAll(colours.background);
    if (!rows.empty())
        return;
    g.setColour(colours.noItemsText);
    g.setFont(QvLookAndFeel::getQvFont(QvFont::tiny));
    g.drawText(noItemsMessage, getLocalBounds().withHeight(getHeight() / 2), juce::Justification::centred);
}

void SwitchListBox::paintListBoxItem(int row, juce::Graphics& g, int width, int height, bool)
{
    if (!juce::isPositiveAndBelow(row, getNumRows()))
        return;
    const auto& [text, isOn] = rows[static_cast<std::size_t>(row)];
    const auto area = juce::Rectangle(width, height).toFloat();

    g.setFont(0.8f * area.getHeight());
    g.setColour(isOn ? colours.on : colours.off);
    g.drawText(isOn ? "on" : "off", area.withLeft(area.getRight() - 25), juce::Justification::centredLeft);

    g.setColour(colours.text);
    g.drawText(text, area.withTrimmedLeft(5).withTrimmedRight(25), juce::Justification::centredLeft);

    g.setColour(juce::Colour(0xff3d3a3a));
    g.drawLine(0, area.getBottom() - 1, area.getRight(), area.getBottom() - 1, 0.5f);
}

} // namespace Sampler

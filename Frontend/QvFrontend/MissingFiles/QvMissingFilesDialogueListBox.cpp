#include "QvFrontend/MissingFiles/QvMissingFilesDialogueListBox.h"

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{
namespace
{

constexpr int rowWidth = 450, rowHeight = 20;

} // namespace

void QvMissingFilesDialogueListBox::setEntries(juce::StringArray newEntries)
{
    entries = std::move(newEntries);
    setSize(rowWidth, rowHeight * entries.size());
    repaint();
}

void QvMissingFilesDialogueListBox::paint(juce::Graphics& graphics)
{
    graphics.fillAll(QvLookAndFeel::getQvColour(QvColours::silver));
    graphics.setFont(QvLookAndFeel::getQvFont(QvFont::large));
    auto area = getLocalBounds();
    for (const auto& entry : entries)
    {
        auto row = area.removeFromTop(rowHeight);
        graphics.setColour(juce::Colours::black);
        graphics.drawText(entry, row.withTrimmedLeft(6), juce::Justification::centredLeft);
        graphics.setColour(QvLookAndFeel::getQvColour(QvColours::outline));
        graphics.fillRect(row.removeFromBottom(1));
    }
}

} // namespace Sampler

#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/QvLibraryInstrumentsViewTreeViewItemComponent.h"

#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"
#include "QvFrontend/Library/Shared/LibraryDrawing.h"
#include "QvFrontend/Toolkit/Images/Assets.h"
#include "QvFrontend/Toolkit/Images/ScreenScale.h"
#include "QvFrontend/Toolkit/Look/TextLine.h"
#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"

namespace Sampler
{

using Self = QvLibraryInstrumentsViewTreeViewItemComponent;

struct Self::Style
{
    Style() { buttonLook.setColour(juce::TextButton::buttonColourId, QvLookAndFeel::getQvColour(QvColours::outline)); }

    QvRoundedCornerButtonLF buttonLook{false, 11, 0};
    const juce::Font chipFont = QvLookAndFeel::getQvFont(QvFont::large).withHeight(16);
    const std::unique_ptr<juce::Drawable> micIcon = Assets::createDrawable(Asset::microphone);
};

Self::QvLibraryInstrumentsViewTreeViewItemComponent(Contents shown, Listener& owner)
    : contents(std::move(shown)), listener(owner)
{
    furtherMicsButton.setLookAndFeel(&style->buttonLook);
    furtherMicsButton.onClick = [this] { setPanelOpen(!isPanelOpen()); };
    addChildComponent(furtherMicsButton);
}

Self::~QvLibraryInstrumentsViewTreeViewItemComponent() = default;

const std::vector<juce::Rectangle<float>>& Self::getChipAreas() const
{
    return isPanelOpen() ? layout.onPanel : layout.onRow;
}

void Self::setPanelOpen(bool shouldBeOpen)
{
    listener.setPanelLineCount(shouldBeOpen ? layout.panelLineCount : 0);
    furtherMicsButton.setToggleState(shouldBeOpen, juce::dontSendNotification);
    repaint();
}

void Self::resized()
{
    std::vector<float> textWidths;
    for (const auto& chip : contents.chips)
        textWidths.push_back(style->chipFont.getStringWidthFloat(chip.title));
    layout = layOutChips(getWidth(), textWidths);

    const auto hiddenCount = contents.chips.size() - layout.onRow.size();
    furtherMicsButton.setVisible(hiddenCount > 0);
    furtherMicsButton.setButtonText("+" + juce::String(hiddenCount));
    furtherMicsButton.setBounds(getWidth() - 50, instrumentRowHeight / 2 - 6, 30, 12);
    setPanelOpen(isPanelOpen() && hiddenCount > 0);
}

void Self::paint(juce::Graphics& g)
{
    using namespace LibraryDrawing;
    constexpr int textHeight = 16;
    g.setColour(contents.colour);
    g.fillRect(0, 6, 8, textHeight);
    // If the number has three digits, the title begins further to the right.
    const auto number = juce::String(contents.number).paddedLeft('0', 2);
    const int titleX = 37 + 9 * (number.length() - 2);
    drawTextLine(g, number, QvFont::large, rowTextColour, {16, 7, titleX - 16, textHeight});
    drawTextLine(g, contents.title, QvFont::large, rowTextColour, {titleX, 7, 255 - titleX, textHeight});

    if (isPanelOpen())
        paintPanel(g);
    else
        style->micIcon->drawWithin(g, juce::Rectangle(layout.iconX, 5, 7, 17).toFloat(),
                                   juce::RectanglePlacement::centred, 0.5f);
    paintChips(g);
}

void Self::paintPanel(juce::Graphics& g) const
{
    g.setColour(juce::Colour(0xff424141));
    g.fillRect(38, instrumentRowHeight, getWidth() - 38, layout.panelLineCount * instrumentRowHeight - 2);

    const auto tip = juce::Point(getWidth() - 34, instrumentRowHeight - 8).toFloat();
    juce::Path pointer;
    pointer.addTriangle(tip.translated(-6, 8), tip, tip.translated(6, 8));
    g.fillPath(pointer);
}

void Self::paintChips(juce::Graphics& g) const
{
    g.setFont(style->chipFont);
    for (std::size_t index = 0; const auto& area : getChipAreas())
    {
        g.setColour(QvLookAndFeel::getQvColour(QvColours::light));
        g.fillRoundedRectangle(area.reduced(0.5f), 2);
        g.setColour(juce::Colours::black);
        g.drawText(contents.chips[index++].title, area.translated(0, 1), juce::Justification::centred, false);
    }
}

void Self::mouseDown(const juce::MouseEvent& event)
{
    hasDragged = false;
    doubleClick.press(event);
}

void Self::mouseDrag(const juce::MouseEvent& event)
{
    if (hasDragged || !isDragGesture(event))
        return;
    hasDragged = true;
    if (const auto description = listener.describeItemDrag(); !description.isEmpty())
        startDrag(*this, description, createComponentSnapshot({150, instrumentRowHeight}, true, getScreenScale()));
}

void Self::mouseUp(const juce::MouseEvent& event)
{
    if (hasDragged)
        return;
    const auto& areas = getChipAreas();
    const auto hit = std::ranges::find_if(areas, [&](const auto& area) { return area.contains(event.position); });
    if (hit == areas.end() || !listener.chipWasClicked(contents.chips[hit - areas.begin()], event))
        listener.itemComponentWasClicked(event.mods);
}

void Self::mouseDoubleClick(const juce::MouseEvent&)
{
    if (doubleClick.isComplete())
        runAndReport([this] { listener.itemComponentWasDoubleClicked(); });
}

} // namespace Sampler

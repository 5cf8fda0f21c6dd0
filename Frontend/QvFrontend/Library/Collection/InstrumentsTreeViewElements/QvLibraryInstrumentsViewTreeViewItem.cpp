#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/QvLibraryInstrumentsViewTreeViewItem.h"

#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"
#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/MicPositionDeletion.h"
#include "QvFrontend/Library/Shared/DoubleClickLoading.h"
#include "QvFrontend/Library/Shared/LibraryDrawing.h"
#include "QvFrontend/Toolkit/Images/Assets.h"
#include "QvFrontend/Toolkit/Look/TextLine.h"

namespace Sampler
{
namespace
{

using Self = QvLibraryInstrumentsViewTreeViewItem;
using namespace DoubleClickLoading;

} // namespace

Self::QvLibraryInstrumentsViewTreeViewItem(QvLibraryInstrumentModel& shown, QvSamplerModel& samplerModel,
                                           MicPositionDeletion& micPositionDeletion, int numberInParent)
    : name(shown.id.get()),
      number(numberInParent),
      instrument(shown.weak_from_this()),
      sampler(&samplerModel),
      deletion(&micPositionDeletion)
{
    addSubItem(new QvLibraryInstrumentsViewTreeViewSubItem(shown, *this));
}

int Self::getItemHeight() const
{
    // The root of the tree is hidden. If it had a height, JUCE would first place the visible rows in the wrong position
    // and then correct them, so they would jump.
    if (getParentItem() == nullptr)
        return 0;
    return panelLineCount > 0 ? instrumentRowHeight * panelLineCount + 32 : instrumentRowHeight;
}

void Self::setPanelLineCount(int lines)
{
    if (std::exchange(panelLineCount, lines) != lines)
        treeHasChanged();
}

std::unique_ptr<juce::Component> Self::createItemComponent()
{
    const auto shown = instrument.lock();
    if (shown == nullptr)
        return nullptr;

    RowComponent::Contents contents{QvLookAndFeel::getPaletteColour(shown->color.get()), number, shown->title.get()};
    for (const auto& micPosition : shown->micPositions.snapshot())
        if (micPosition->installed.get())
            contents.chips.push_back({micPosition->id.get(), micPosition->title.get()});
    return std::make_unique<RowComponent>(std::move(contents), static_cast<RowComponent::Listener&>(*this));
}

void Self::paintItem(juce::Graphics& g, int width, int)
{
    if (isFolder())
    {
        Assets::createDrawable(Asset::folder)->drawWithin(g, {0, 7, 18, 14}, juce::RectanglePlacement::centred, 1);
        drawTextLine(g, name, QvFont::large, LibraryDrawing::rowTextColour, {27, 7, 197, 16});
    }
    g.setColour(juce::Colour(0xff222222));
    g.fillRect(0, 0, width, 1);
    LibraryDrawing::drawOpennessArrow(g, {static_cast<float>(width - 10), instrumentRowHeight / 2.0f}, isOpen());
}

void Self::paintOpenCloseButton(juce::Graphics& g, const juce::Rectangle<float>& area, juce::Colour background,
                                bool isMouseOver)
{
    // If the panel with the microphone positions is open, the row is higher. Draw the button in the upper part of the
    // row, next to the title.
    TreeViewItem::paintOpenCloseButton(g, area.withHeight(instrumentRowHeight), background, isMouseOver);
}

void Self::itemClicked(const juce::MouseEvent& event)
{
    for (int index = 0; index < getNumSubItems(); ++index)
        getSubItem(index)->itemOpennessChanged(false);
    itemComponentWasClicked(event.mods);
}

void Self::itemComponentWasClicked(juce::ModifierKeys modifiers)
{
    const bool shouldBeOpen = !isOpen();
    if (const auto* parent = getParentItem(); parent != nullptr && modifiers.isCommandDown())
        for (int index = 0; index < parent->getNumSubItems(); ++index)
            parent->getSubItem(index)->setOpen(shouldBeOpen);
    setOpen(shouldBeOpen);
}

void Self::articulationWasSelected(const std::string& title)
{
    if (const auto shown = instrument.lock())
        selectEntry(*sampler, listIdOf(shown->tryGetArticulationWithTitle(title)));
}

void Self::polyMapPresetWasSelected(const std::string& title)
{
    if (const auto shown = instrument.lock())
        selectEntry(*sampler, listIdOf(shown->tryGetPolyMapPresetWithTitle(title)));
}

void Self::entryWasDoubleClicked(const EntryIds& ids)
{
    if (const auto shown = instrument.lock())
        loadEntries(*sampler, *shown, ids);
}

void Self::itemComponentWasDoubleClicked()
{
    if (const auto shown = instrument.lock())
        loadWholeInParts(*sampler, *shown);
}

juce::var Self::getDragSourceDescription()
{
    return isFolder() ? juce::var() : juce::var(juce::Array<juce::var>{true, name});
}

juce::MemoryBlock Self::describeItemDrag()
{
    const auto shown = instrument.lock();
    return shown != nullptr ? describeDrag(shown.get()) : juce::MemoryBlock();
}

bool Self::chipWasClicked(const RowComponent::Chip& chip, const juce::MouseEvent& event)
{
    if (sampler->getLibraryModel().isReadonly())
        return false;
    deletion->offer({instrument, chip.micPositionId, chip.title}, *event.eventComponent,
                    panelLineCount > 0 ? juce::Point<int>() : event.getPosition());
    return true;
}

} // namespace Sampler

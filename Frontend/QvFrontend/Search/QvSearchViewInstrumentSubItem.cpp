/*
 * Paints an instrument's card and turns clicks, double clicks and drags into actions on that
 * instrument. The constructor copies the texts and the colour out of the JSON node, so painting
 * needs neither the node nor the instrument. The instrument is held by a weak pointer that each
 * mouse or drag handler checks at the moment of use. A card that outlives its instrument is
 * therefore still painted, but no longer reacts.
 */
#include "QvFrontend/Search/QvSearchViewInstrumentSubItem.h"

#include "Backend/JSON/JSONNode.h"
#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"
#include "QvFrontend/Library/Shared/LibraryDrawing.h"
#include "QvFrontend/Toolkit/Look/TextLine.h"
#include "QvFrontend/Toolkit/Tree/QvTreeView.h"

namespace Sampler
{

QvSearchViewInstrumentSubItem::QvSearchViewInstrumentSubItem(const JSONNode& document,
                                                             const juce::String& titleOfCollection,
                                                             std::weak_ptr<QvLibraryInstrumentModel> found,
                                                             const juce::String& uniqueName, Listener& owner)
    : title(document.getValue<std::string>("Title")),
      collectionTitle(LibraryDrawing::withoutNull(titleOfCollection)),
      city(document.getValue<std::string>("City")),
      studio(document.getValue<std::string>("Studio")),
      micPositionCount(document.getValue<std::string>("MicPositionNumber")),
      colour(QvLookAndFeel::getPaletteColour(document.getValue<int>("Color"))),
      name(uniqueName),
      instrument(std::move(found)),
      listener(owner)
{
}

void QvSearchViewInstrumentSubItem::paintItem(juce::Graphics& g, int width, int height)
{
    // The shadow is smaller than the card, and std::max() keeps its size from becoming negative in
    // a very narrow view.
    QvLookAndFeel::shadowFrame(g, QvLookAndFeel::getQvColour(QvColours::well),
                               {18, 18, std::max(0, width - 56), std::max(0, height - 41)}, 30, 0, 10);
    g.setColour(QvLookAndFeel::getQvColour(QvColours::widget));
    // A row is 55 pixels high, so the body takes 50 and leaves a gap of 5 before the next card.
    g.fillRect(0, 0, std::max(0, width - 20), height - 5);
    g.setColour(colour);
    g.fillRect(0, 0, 31, 50);

    const juce::Colour grey(0xff808080);
    // At a width of 600, the right column starts at 239. The title is then 194 wide and ends
    // exactly there, because it starts at 45.
    const auto rightColumn = static_cast<int>(static_cast<float>(width) * 0.39839572f);
    const int titleWidth = rightColumn - 45;
    drawTextLine(g, title, QvFont::large, QvColours::light, {45, 12, titleWidth, 13});
    drawTextLine(g, collectionTitle, QvFont::large, grey, {45, 30, std::min(titleWidth, 250), 12});
    drawTextLine(g, city, QvFont::normal, grey, {rightColumn, 30, 250, 12});
    drawTextLine(g, studio, QvFont::normal, grey, {rightColumn, 15, 250, 12});
    LibraryDrawing::drawOpennessArrow(g, {static_cast<float>(width - 30), static_cast<float>(height) / 2}, isOpen());
}

void QvSearchViewInstrumentSubItem::itemClicked(const juce::MouseEvent&)
{
    if (!instrument.expired())
        setOpen(!isOpen());
}

void QvSearchViewInstrumentSubItem::itemDoubleClicked(const juce::MouseEvent&)
{
    // The locked pointer keeps the instrument alive until the listener has returned.
    if (const auto found = instrument.lock())
    {
        // Don't toggle here. The clicks that make up the double click have already toggled the
        // card through itemClicked().
        setOpen(true);
        listener.itemComponentWasDoubleClicked(*found);
    }
}

juce::var QvSearchViewInstrumentSubItem::getDragSourceDescription()
{
    const auto found = instrument.lock();
    // JUCE doesn't start a drag if the description is a void value.
    if (found == nullptr)
        return {};
    getOwnerView()->setDragSnapshotSize(250, 30);
    return describeDrag(found.get());
}

} // namespace Sampler

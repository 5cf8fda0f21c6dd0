// One series on the library page. It shows a title, a tile for each collection, and the instrument list of the open
// collection.

#pragma once

#include "QvFrontend/Library/Collection/QvLibraryCollectionView.h"
#include "QvFrontend/Library/Collection/QvLibrarySelectedCollectionInstrumentsView.h"

namespace Sampler
{

class QvLibrarySeriesView : public juce::Component
{
public:
    QvLibrarySeriesView();

    void setTitleText(const juce::String& text);
    void setDescriptionText(const juce::String& text);
    const juce::String& getDescriptionText() const { return descriptionText; }

    /// Adds a tile for a collection. Call resized() afterwards to give the tile its position.
    QvLibraryCollectionView& addCollectionView();

    /// Shows `instrumentList` below this tile, and scrolls to the list. Before you call this, fill the list with
    /// `instrumentList.setModel()`.
    void openList(QvLibraryCollectionView& tile);
    void closeList();
    /// Returns the tile whose instrument list is open, or null if no list is open.
    const QvLibraryCollectionView* getOpenTile() const { return openTile; }

    /// Returns the height that the view needs to show all tiles and the open instrument list. resized() calculates it.
    int getRequestedHeight() const { return requestedHeight; }

    void paint(juce::Graphics& g) override;
    void resized() override;
    void childBoundsChanged(juce::Component* child) override;

    QvLibrarySelectedCollectionInstrumentsView instrumentList;

private:
    void scrollToList();
    static void drawBottomLineForComponent(juce::Graphics& g, const QvLibraryCollectionView& tile);

    juce::String titleText, descriptionText;
    juce::OwnedArray<QvLibraryCollectionView> tiles;
    const QvLibraryCollectionView* openTile = nullptr;
    int requestedHeight = 0;
};

} // namespace Sampler

// One series on the library page: its title, the tiles of its collections, and the instruments of one of them.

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

    /// It gets its place at the next layout.
    QvLibraryCollectionView& addCollectionView();

    /// Shows the list, as it is filled, below the tile, and scrolls its beginning into view.
    void openList(QvLibraryCollectionView& tile);
    void closeList();
    /// Null while the list is closed.
    const QvLibraryCollectionView* getOpenTile() const { return openTile; }

    /// As of the last layout.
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

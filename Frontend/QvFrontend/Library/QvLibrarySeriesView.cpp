#include "QvFrontend/Library/QvLibrarySeriesView.h"

#include "QvFrontend/Library/LibraryLayout.h"
#include "QvFrontend/Toolkit/Look/TextLine.h"
#include "QvFrontend/Toolkit/Viewport/QvViewport.h"

namespace Sampler
{

QvLibrarySeriesView::QvLibrarySeriesView()
{
    addChildComponent(instrumentList);
}

void QvLibrarySeriesView::setTitleText(const juce::String& text)
{
    titleText = text;
    repaint();
}

void QvLibrarySeriesView::setDescriptionText(const juce::String& text)
{
    descriptionText = text;
    repaint();
}

QvLibraryCollectionView& QvLibrarySeriesView::addCollectionView()
{
    auto& tile = *tiles.add(std::make_unique<QvLibraryCollectionView>());
    addAndMakeVisible(tile);
    return tile;
}

void QvLibrarySeriesView::openList(QvLibraryCollectionView& tile)
{
    tile.browseButton.setToggleState(true, juce::dontSendNotification);
    openTile = &tile;
    instrumentList.setVisible(true);
    resized();
    scrollToList();
}

void QvLibrarySeriesView::closeList()
{
    openTile = nullptr;
    instrumentList.setVisible(false);
    resized();
}

void QvLibrarySeriesView::scrollToList()
{
    // The height of the part of the list that has to be visible after scrolling.
    constexpr int shownHeight = 361;
    if (auto* viewport = findParentComponentOfClass<QvViewport>())
    {
        const juce::Point end(instrumentList.getWidth() / 2, std::min(instrumentList.getHeight(), shownHeight));
        const auto target = viewport->getLocalPoint(&instrumentList, end);
        viewport->autoScroll(target.x, target.y, 20, 20000);
    }
}

void QvLibrarySeriesView::resized()
{
    const auto openIndex = openTile != nullptr ? std::optional(tiles.indexOf(openTile)) : std::nullopt;
    const auto layout = layOutSeries(getWidth(), tiles.size(), openIndex, instrumentList.getHeight());
    for (std::size_t index = 0; auto* tile : tiles)
        tile->setBounds(layout.tiles[index++]);
    if (openTile != nullptr)
        instrumentList.setBounds(layout.list);
    repaint();

    if (std::exchange(requestedHeight, layout.height) != layout.height && getParentComponent() != nullptr)
        getParentComponent()->resized();
}

void QvLibrarySeriesView::childBoundsChanged(juce::Component* child)
{
    if (child == &instrumentList)
        resized();
}

void QvLibrarySeriesView::paint(juce::Graphics& g)
{
    const juce::Colour textColour(0xffd9d9d9);
    // Leave space on the right, where the import button would cover a long title of the first series.
    drawTextLine(g, titleText, QvFont::heading, textColour, {0, 0, getWidth() - 115, 37});
    drawTextLine(g, descriptionText, QvFont::large, textColour, {0, 43, getWidth(), 10});
    if (openTile == nullptr)
        return;
    QvLookAndFeel::shadowFrame(g, QvLookAndFeel::getQvColour(QvColours::well), instrumentList.getBounds(), 28, 0, 14);
    drawBottomLineForComponent(g, *openTile);
}

void QvLibrarySeriesView::drawBottomLineForComponent(juce::Graphics& g, const QvLibraryCollectionView& tile)
{
    const auto card = (layOutTile(tile.getWidth(), tile.getHeight()).card + tile.getPosition()).toFloat();
    const float left = card.getX() + 0.77f * card.getWidth() + 15, right = card.getRight() - 0.11f * card.getWidth();
    const float y = card.getBottom(), depth = (right - left) / 2;

    juce::Path edge;
    edge.startNewSubPath(card.getX(), y);
    for (const juce::Point<float> corner : {juce::Point(left, y), {left + depth, y + depth}, {right, y}})
        edge.lineTo(corner);
    edge.lineTo(card.getRight(), y);

    g.setColour(QvLookAndFeel::getQvColour(QvColours::raised));
    g.strokePath(edge, juce::PathStrokeType(1));
    g.setColour(QvLookAndFeel::getQvColour(QvColours::widget));
    g.fillPath(edge);
}

} // namespace Sampler

// Paints the row of an item, with its button and the lines that connect the rows.

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"
#include "QvFrontend/Toolkit/Tree/QvTreeView.h"

namespace Sampler
{
namespace
{

void drawConnectingLine(juce::Graphics& g, const QvTreeView& tree, const juce::Line<float>& line)
{
    g.setColour(tree.findColour(juce::TreeView::linesColourId));
    g.drawLine(line);
}

int getRowColourId(const QvTreeViewItem& item)
{
    // The selection colour takes precedence over the alternating colours.
    if (item.isSelected())
        return juce::TreeView::selectedItemBackgroundColourId;
    // Row numbers start at 0, but the names of the colours count from 1. So row 0 has the colour of odd rows.
    return item.getRowNumberInTree() % 2 == 0 ? juce::TreeView::oddItemsColourId : juce::TreeView::evenItemsColourId;
}

} // namespace

void QvTreeViewItem::paintRow(juce::Graphics& g, int contentWidth, bool isMouseOverButton)
{
    // Paint the content first. Its background can extend into the left margin, where it would
    // cover the lines and the button.
    paintRowContent(g, contentWidth);

    const auto& tree = *getOwnerView();
    // The depth is the number of the column for the button. If the root item is hidden, its
    // sub-items have depth 0, and the root item itself has depth -1 and gets no button.
    const int depth = countAncestors() - (tree.isRootItemVisible() ? 0 : 1);
    if (depth < 0 || !tree.areOpenCloseButtonsVisible())
        return;
    paintConnectingLines(g, depth);

    if (!mightContainSubItems())
        return;
    const int indent = tree.getIndentSize();
    const auto background = tree.findColour(juce::TreeView::backgroundColourId);
    // The button fills the column just left of the content. At depth 1 with an indent of 20, it
    // covers x = 20 to 40, and the content starts at 40.
    paintOpenCloseButton(g, juce::Rectangle(depth * indent, 0, indent, itemHeight).toFloat(),
                         background.isTransparent() ? QvLookAndFeel::getQvColour(QvColours::light) : background,
                         isMouseOverButton);
}

void QvTreeViewItem::paintRowContent(juce::Graphics& g, int contentWidth)
{
    const int indent = getIndentX();
    const int width = itemWidth < 0 ? contentWidth - indent : itemWidth;
    // After setOrigin() below, x = 0 is the start of the content, so the left edge of the scrolled
    // content is at `-indent`.
    const int left = drawsInLeftMargin ? -indent : 0;
    const int right = drawsInRightMargin ? contentWidth - indent : width;

    // Restores the origin and the clip region at the end, because paintRow() then draws the lines
    // from the left edge of the scrolled content.
    const juce::Graphics::ScopedSaveState saved(g);
    g.setOrigin(indent, 0);
    if (!g.reduceClipRegion(left, 0, right - left, itemHeight))
        return;
    // fillAll() fills the clip region, which includes the margins if they are used. paintItem()
    // still gets the width without them.
    g.fillAll(ownerView->findColour(getRowColourId(*this)));
    paintItem(g, width, itemHeight);
}

void QvTreeViewItem::paintConnectingLines(juce::Graphics& g, int depth)
{
    const int indent = ownerView->getIndentSize();
    const auto height = static_cast<float>(itemHeight), middle = height / 2;
    // The middle of the button's column: x = 30 for depth 1 and an indent of 20.
    auto x = (static_cast<float>(depth) + 0.5f) * static_cast<float>(indent);

    // Below the last sibling there is nothing to connect, so its line ends at the middle of the
    // row.
    if (parentItem != nullptr && parentItem->areLinesDrawn())
        paintVerticalConnectingLine(g, {x, 0, x, isLastOfSiblings() ? middle : height});
    if ((parentItem != nullptr ? parentItem : this)->areLinesDrawn())
        paintHorizontalConnectingLine(g, {x, middle, x + static_cast<float>(indent / 2), middle});

    // Vertical lines connect ancestors of this item with their next siblings, and cross this row. Paint the parts of
    // these lines that lie in this row.
    for (auto* ancestor = parentItem; ancestor != nullptr && ancestor->parentItem != nullptr;
         ancestor = ancestor->parentItem)
    {
        // Each ancestor's line is one column further left. The loop ends before the topmost item,
        // which has no siblings.
        x -= static_cast<float>(indent);
        if (ancestor->parentItem->areLinesDrawn() && !ancestor->isLastOfSiblings())
            ancestor->paintVerticalConnectingLine(g, {x, 0, x, height});
    }
}

void QvTreeViewItem::paintOpenCloseButton(juce::Graphics& g, const juce::Rectangle<float>& area,
                                          juce::Colour background, bool isMouseOver)
{
    ownerView->getLookAndFeel().drawTreeviewPlusMinusBox(g, area, background, isOpen(), isMouseOver);
}

void QvTreeViewItem::paintHorizontalConnectingLine(juce::Graphics& g, const juce::Line<float>& line)
{
    drawConnectingLine(g, *ownerView, line);
}

void QvTreeViewItem::paintVerticalConnectingLine(juce::Graphics& g, const juce::Line<float>& line)
{
    drawConnectingLine(g, *ownerView, line);
}

} // namespace Sampler

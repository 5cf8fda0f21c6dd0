// Counts the rows of an item and its sub-items, and calculates their positions.

#include "QvFrontend/Toolkit/Tree/QvTreeView.h"

namespace Sampler
{

int QvTreeViewItem::getNumRows() const
{
    // A closed item counts as one row, whatever it contains. The item counts itself even if it is
    // a hidden root item.
    int rows = 1;
    if (isOpen())
        for (const auto& item : subItems)
            rows += item->getNumRows();
    return rows;
}

QvTreeViewItem* QvTreeViewItem::getItemOnRow(int row)
{
    if (row == 0)
        return this;
    if (row < 0 || !isOpen())
        return nullptr;
    for (const auto& item : subItems)
    {
        // Skip whole branches until the row lies in one. If `a` is closed and `b` has two
        // sub-items, row 3 of the root skips the one row of `a`, and becomes row 2 among the rest.
        // That is row 1 of `b`, its first sub-item.
        const int rows = item->getNumRows();
        if (row <= rows)
            return item->getItemOnRow(row - 1);
        row -= rows;
    }
    return nullptr;
}

int QvTreeViewItem::getRowNumberInTree() const
{
    if (parentItem == nullptr || ownerView == nullptr)
        return 0;
    int row = parentItem->getRowNumberInTree();
    // The parent's result is already the row of the closed ancestor.
    if (!areAllParentsOpen())
        return row;

    // The first sub-item is one row below its parent, unless the parent is the hidden root item,
    // which takes up no row.
    if (parentItem->parentItem != nullptr || ownerView->isRootItemVisible())
        ++row;
    for (auto sibling = parentItem->subItems.begin(); sibling->get() != this; ++sibling)
        row += (*sibling)->getNumRows();
    return row;
}

QvTreeViewItem* QvTreeViewItem::getNextVisibleItem(bool descend) const
{
    if (descend && isOpen() && !subItems.empty())
        return getSubItem(0);
    if (parentItem == nullptr)
        return nullptr;
    // After the last sibling, continue behind the parent. Passing false keeps the search from
    // entering the parent's sub-items again.
    return isLastOfSiblings() ? parentItem->getNextVisibleItem(false) : parentItem->getSubItem(getIndexInParent() + 1);
}

int QvTreeViewItem::getIndentX() const
{
    const auto* tree = getOwnerView();
    if (tree == nullptr)
        return 0;
    const int depth = countAncestors() - (tree->isRootItemVisible() ? 0 : 1);
    return (depth + (tree->areOpenCloseButtonsVisible() ? 1 : 0)) * tree->getIndentSize();
}

juce::Rectangle<int> QvTreeViewItem::getItemPosition(bool relativeToView) const
{
    const auto view = ownerView != nullptr ? ownerView->getViewport()->getViewArea() : juce::Rectangle<int>();
    const int indent = getIndentX();
    // A row without a fixed width fills the rest of the view, or has width 0 if the indent is
    // wider than the view.
    const int width = itemWidth >= 0 ? itemWidth : std::max(view.getWidth() - indent, 0);
    const juce::Rectangle position(indent, y, width, totalHeight);
    return relativeToView ? position - view.getPosition() : position;
}

void QvTreeViewItem::repaintItem() const
{
    // Extends the area to the left edge, so that the button and the connecting lines are repainted
    // too.
    if (ownerView != nullptr && areAllParentsOpen())
        ownerView->getViewport()->repaint(getItemPosition(true).withLeft(0));
}

void QvTreeViewItem::updatePositions(int top)
{
    y = top;
    totalHeight = itemHeight = getItemHeight();
    itemWidth = getItemWidth();
    // A row that fills the view adds just its indent, so it doesn't make the content wider than
    // needed.
    totalWidth = getIndentX() + std::max(itemWidth, 0);
    if (!isOpen())
        return;
    for (const auto& item : subItems)
    {
        // `totalHeight` is the height of the rows placed so far, so it is also the offset of the
        // next sub-item.
        item->updatePositions(top + totalHeight);
        totalHeight += item->totalHeight;
        totalWidth = std::max(totalWidth, item->totalWidth);
    }
}

void QvTreeViewItem::collectRowsIn(juce::Range<int> span, WeakItems& items)
{
    if (span.intersects({y, y + itemHeight}))
        items.emplace_back(this);
    // Sub-items of a closed item keep the positions of an earlier layout, so they must be left
    // out. A branch outside the range is skipped as a whole.
    if (isOpen())
        for (const auto& item : subItems)
            if (span.intersects({item->y, item->y + item->totalHeight}))
                item->collectRowsIn(span, items);
}

} // namespace Sampler

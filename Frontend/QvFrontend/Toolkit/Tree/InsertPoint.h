// Finds the place in a tree where a dragged object would be inserted.

#pragma once

#include "QvFrontend/Toolkit/Tree/QvTreeView.h"

namespace Sampler
{

/// If the pointer is over the middle of a row that accepts the drop and shows no sub-items, the drop is inserted into
/// this row. If the row can't have sub-items, the drop replaces the row. Otherwise, the drop is inserted before or
/// after the row, or replaces the row's parent (see QvTreeViewItem::isReplacedBy()).
struct QvTreeView::InsertPoint
{
    InsertPoint(const QvTreeView& tree, const juce::StringArray& files, const SourceDetails& details);

    static bool isWantedBy(QvTreeViewItem& target, const juce::StringArray& files, const SourceDetails& details);

    /// The left end of the line that marks the insert point, in the coordinates of the tree.
    juce::Point<int> pos;
    /// The item that receives the drop. Null if the tree has no root item, or if the drop would go before or after the
    /// root item itself.
    QvTreeViewItem* item = nullptr;
    int insertIndex = 0;
    /// True if the drop replaces `item` instead of being inserted among its sub-items.
    bool replacesItem = false;

private:
    void placeInside(QvTreeViewItem& group, int index, int indentSize);
    void placeBefore(const QvTreeViewItem& row);
    void placeAfter(const QvTreeViewItem& row, int pointerX);
    void placeBehind(const QvTreeViewItem& group);
};

} // namespace Sampler

// Finds the place in a tree where a dragged object would be inserted.

#pragma once

#include "QvFrontend/Toolkit/Tree/QvTreeView.h"

namespace Sampler
{

/// The place where a dragged object would be inserted.
///
/// Normally, this is before or after the row under the pointer. But if QvTreeViewItem::isReplacedBy() returns true for
/// the parent of the row, the object replaces the parent.
///
/// If the pointer is over the middle of a row that accepts the object and shows no sub-items, there are two cases. If
/// the row can have sub-items, the object becomes one of them. Otherwise, the object replaces the row.
struct QvTreeView::InsertPoint
{
    InsertPoint(const QvTreeView& tree, const juce::StringArray& files, const SourceDetails& details);

    static bool isWantedBy(QvTreeViewItem& target, const juce::StringArray& files, const SourceDetails& details);

    /// The left end of the line that marks the insert point, in the coordinates of the tree.
    juce::Point<int> pos;
    /// The item that receives the dragged object. Null if the tree has no root item, or if the object would be inserted
    /// before or after the root item itself.
    QvTreeViewItem* item = nullptr;
    int insertIndex = 0;
    /// True if the dragged object replaces `item` instead of becoming a sub-item.
    bool replacesItem = false;

private:
    void placeInside(QvTreeViewItem& group, int index, int indentSize);
    void placeBefore(const QvTreeViewItem& row);
    void placeAfter(const QvTreeViewItem& row, int pointerX);
    void placeBehind(const QvTreeViewItem& group);
};

} // namespace Sampler

// Where in a tree a drop would go.

#pragma once

#include "QvFrontend/Toolkit/Tree/QvTreeView.h"

namespace Sampler
{

/// The middle of a closed row that wants the drop takes it in, or is replaced by it if it has no place for sub-items.
/// Otherwise the drop goes before or after the row.
struct QvTreeView::InsertPoint
{
    InsertPoint(const QvTreeView& tree, const juce::StringArray& files, const SourceDetails& details);

    static bool isWantedBy(QvTreeViewItem& target, const juce::StringArray& files, const SourceDetails& details);

    /// Where the line starts, in the tree's coordinates.
    juce::Point<int> pos;
    /// Receives the drop among its sub-items. Null beside the root's own row, and without a root.
    QvTreeViewItem* item = nullptr;
    int insertIndex = 0;
    /// The drop takes the item's place.
    bool replacesItem = false;

private:
    void placeInside(QvTreeViewItem& group, int index, int indentSize);
    void placeBefore(const QvTreeViewItem& row);
    void placeAfter(const QvTreeViewItem& row, int pointerX);
    void placeBehind(const QvTreeViewItem& group);
};

} // namespace Sampler

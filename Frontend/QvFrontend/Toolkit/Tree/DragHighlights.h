// Highlights that show where in a tree a dragged object would be inserted.

#pragma once

#include "QvFrontend/Toolkit/Tree/QvTreeView.h"

namespace Sampler
{

/// A thin line at the place where the dragged object would be inserted.
class QvTreeView::InsertPointHighlight : public juce::Component
{
public:
    explicit InsertPointHighlight(QvTreeView& tree);

    void setTargetPosition(juce::Point<int> position, int viewWidth);
    void paint(juce::Graphics& g) override;
};

/// A translucent rectangle over the row of the item that would receive the dragged object. If the object would replace
/// the item, the rectangle also covers the item's sub-items.
class QvTreeView::TargetGroupHighlight : public juce::Component
{
public:
    explicit TargetGroupHighlight(QvTreeView& tree);

    void setTargetPosition(const QvTreeViewItem& item, bool isReplaced);
    void paint(juce::Graphics& g) override;
};

} // namespace Sampler

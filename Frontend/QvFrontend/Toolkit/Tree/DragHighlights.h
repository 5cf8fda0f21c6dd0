// What a tree shows while a drag hovers over it.

#pragma once

#include "QvFrontend/Toolkit/Tree/QvTreeView.h"

namespace Sampler
{

/// A thin line where the drop would go.
class QvTreeView::InsertPointHighlight : public juce::Component
{
public:
    explicit InsertPointHighlight(QvTreeView& tree);

    void setTargetPosition(juce::Point<int> position, int viewWidth);
    void paint(juce::Graphics& g) override;
};

/// A veil over the row of the item that would receive the drop, or over all of an item that it would replace.
class QvTreeView::TargetGroupHighlight : public juce::Component
{
public:
    explicit TargetGroupHighlight(QvTreeView& tree);

    void setTargetPosition(const QvTreeViewItem& item, bool isReplaced);
    void paint(juce::Graphics& g) override;
};

} // namespace Sampler
